/*
 * Checks the sound engine at three levels: through the static calls of KelvAudioManager, through
 * the SoundManager service that the fixture holds as `sounds`, and through Lua scripts and PlayBgm
 * events that reach that service. What the engine does is compared as text: Steps runs frames and
 * hands over what was heard meanwhile, Heard hands it over without running a frame, and Logged
 * does the same for the log. Each empties what it returns, so a call whose result is dropped skips
 * text, and the order of calls is part of what is expected.
 */
#include "mordane/characters/CharacterManager.h"
#include "mordane/characters/EventSystem.h"
#include "shared/SoundFixture.h"

namespace Mordane {
namespace {

using Audio = KelvAudioManager;
using SoundManagerTest = SoundFixture;

TEST_F(SoundManagerTest, ASoundLastsAsLongAsItsBankSays) {
  std::string notices;
  // The 13 asks for three kinds of notice, 8 + 4 + 1, and just these arrive in `notices`. The
  // event is posted in capitals but heard and looked up as "ping", so case does not matter.
  const uint32_t id = Audio::PostEvent("PING", &dog, 13, [&](const SoundNotice& notice) {
    notices += fmt::format("{}@{}:{:.0f} ", Time::frame, static_cast<int>(notice.kind), notice.milliseconds);
  });
  Time::scale = 0;  // sounds play in real time, so this does not stop them
  EXPECT_EQ(Steps(2), "post ping on Dog|");
  int position = 0;
  // A step lasts 100 ms, so two of them bring the position to 200.
  EXPECT_EQ(Audio::GetSourcePlayPosition(id, position), SoundResult::Success);
  EXPECT_EQ(position, 200);
  EXPECT_EQ(Audio::GetEventIDFromPlayingID(id), Id("ping"));

  // Neither suspended nor paused frames count as playing time. 200 ms are played by frame 3,
  // frames 4 to 8 are suspended and 9 to 13 paused, so the third step that plays, which completes
  // the 300 ms, is frame 14. That is the frame of the last notice.
  Audio::Suspend(false);
  EXPECT_EQ(Steps(5), "suspend|");
  Audio::WakeupFromSuspend();
  Audio::ExecuteActionOnEvent("ping", SoundAction::Pause, &dog, 0, FadeCurve::Linear);
  Steps(5);
  Audio::ExecuteActionOnEvent("ping", SoundAction::Resume, &dog, 0, FadeCurve::Linear);
  // Drops the lines of the pause and the resume, so that the next step shows the end alone.
  Heard();
  EXPECT_EQ(Steps(1), "end ping on Dog|");
  EXPECT_EQ(notices, "2@8:300 3@4:150 14@1:300 ");

  Audio::PostEvent("hum", &dog);
  Steps(25);
  // Break lets the running round finish instead of cutting it. The sound ends at step 25 + 14 + 1
  // = 40, which makes two rounds of 20 steps; an earlier end would be swallowed by the 14 steps
  // and fail the check after them.
  Audio::ExecuteActionOnEvent("hum", SoundAction::Break, &dog, 0, FadeCurve::Linear);
  Steps(14);
  EXPECT_EQ(Steps(1), "end hum on Dog|") << "with its second round";
}

TEST_F(SoundManagerTest, FailuresAreReportedAndHooksHearOfAll) {
  std::string hooks;
  Audio::DebugEvent = [&](const std::string& text) { hooks += "event " + text; };
  Audio::DebugError = [&](const std::string& text) { hooks += "error " + text; };
  Audio::DebugGameSync = [&](const std::string& text) { hooks += "sync " + text; };
  Audio::RegisterAttenSphereObject = [&](SceneObject* emitter) { hooks += emitter->GetName() + ", "; };
  // Builds a whole log entry with its closing bar. The tabs and the full-width colon in the post
  // message are compared literally.
  const auto report = [](const char* what, const char* name, const char* object, const std::string& message) {
    return fmt::format("KelvAudioManager:Error_{}\tName: {}\tGameObject: {}\tMessage: {}|", what, name, object,
                       message);
  };
  // The last digit tells which PostEvent or PlaySFX overload was called: 1 to 3 take a name, 4 and
  // 5 an id.
  const auto post = [&](const char* name, const char* object, int form) {
    return report("Audio_Post", name, object, fmt::format("From Post Interface 0{}：Event not found", form));
  };
  // An empty callback of the exact type selects the overloads that take one, without asking to be
  // told anything.
  const SoundEngine::NoticeCallback none;
  // A call, the text the hooks must collect and the entry that must be logged. A success reaches
  // the hooks but not the log; failed lookups and the failed unload by id reach the log but not
  // the hooks. The case that calls Term has to stay last, because it shuts the engine down for
  // whatever follows.
  const std::tuple<std::function<void()>, std::string, std::string> cases[] = {
      {[&] { Audio::PostEvent("ping", &dog); }, "Dog, event ping : Dog", ""},
      {[&] { Audio::PostEvent("bark", &dog); }, "error Not found event: bark : Dog", post("bark", "Dog", 1)},
      {[&] { Audio::PostEvent("ping", nullptr, 1, none); }, "error Not found event: ping : ", post("ping", "", 2)},
      {[&] { sounds.PlaySFX("bark", &dog, [](auto&) {}); }, "error Not found event: bark : Dog",
       post("bark", "Dog", 3)},
      {[&] { Audio::PostEvent(7, &dog); }, "error Not found eventId: 7 : Dog", post("ID:7", "Dog", 4)},
      {[&] { Audio::PostEvent(7, &dog, 1, none); }, "error Not found eventId: 7 : Dog", post("ID:7", "Dog", 5)},
      {[&] { Audio::LoadBank("dogs"); }, fmt::format("event Success to Load Bank: dogs , Bank Id: {}", Id("dogs")), ""},
      {[&] { Audio::LoadBank(Id("cats")); }, fmt::format("event Success to Load Bank: Bank Id: {}", Id("cats")), ""},
      {[&] { Audio::LoadBank("../rats"); }, "error Failed to Load Bank: ../rats , Result: FileNotFound",
       report("Soundbank_Load", "../rats", "Soundbank", "FileNotFound")},
      {[&] { Audio::LoadBank(7); }, "error Failed to Load Bank: Result: FileNotFound",
       report("Soundbank_Load", "Bank ID:7", "Soundbank", "FileNotFound")},
      {[&] { Audio::UnLoadBank("rats"); }, "", ""},
      {[&] { Audio::UnLoadBank(7, nullptr); }, "",
       report("Soundbank_Unload", "Bank ID:7", "Soundbank", "IdNotFound Bank Ptr:0")},
      {[&] { Audio::SetSwitch("ground", "grass", &dog); }, "sync Dog Set Switcher: ground to: grass", ""},
      {[&] { Audio::SetSwitch(1, 2, &dog); }, "sync Dog Set Switcher Id: 1 to: 2", ""},
      {[&] { Audio::SetSwitch(1, 0u, &dog); }, "error Failed to Set Switcher: 1 , Result: InvalidParameter",
       report("Switch_SetValue", "ID:1", "Dog", "InvalidParameter")},
      {[&] { Audio::SetState(1, 2); }, "sync Set State: 1 to: 2", ""},
      {[&] { Audio::SetState(1, 0u); }, "error Failed to Set State Id: 1 , Result: InvalidParameter",
       report("State_SetValue", "ID:1", "Global", "InvalidParameter")},
      {[&] { Audio::GetEventIDFromPlayingID(0); }, "",
       report("Audio_GetValue", "EventID:0", "PlayingID", "Failed: from playingID:0")},
      {[&] { Audio::GetIDFromObjectString(""); }, "",
       report("Audio_GetValue", "PlayingID:0", "Failed: from name:", "")},
      {[&] { Audio::Term(), Audio::SetRTPCValue("wind", 1); }, "",
       report("State_SetValue", "wind", "Global", "NotInitialized")},
  };
  for (const auto& [call, hooked, logged] : cases) {
    call();
    // Taking the text out with exchange starts the next case with empty hooks.
    EXPECT_EQ(std::exchange(hooks, {}), hooked);
    EXPECT_EQ(Logged(), logged);
  }
}

TEST_F(SoundManagerTest, TheServiceStartsOnceAndPrefersDownloadedBanks) {
  const TemporaryFolder device;
  Application::persistentFolder = device / "data";
  Application::packagedFolder = device / "app";
  const std::string data = device / "data/Audio/GeneratedSoundBanks/Android/";
  const std::string app = device / "app/assetpack/Audio/GeneratedSoundBanks/Android/";
  // Both folders hold a music bank, with different events, so the event that can be played tells
  // which file was read. The voices bank exists only in the folder of one language.
  WriteFile(data + "music.json", R"({"events": {"new": {}}})");
  WriteFile(app + "music.json", R"({"events": {"old": {}}})");
  WriteFile(app + "thai/voices.json", R"({"events": {"hello": {}}})");

  sounds.GetSceneObject().Destroy();  // runs OnDestroy only after the next service has started
  SoundManager& next = SoundManager::GetInstance();
  next.Initialized();
  // A second call must change nothing: the paths and the load of music are heard once below, and
  // there is one child object.
  next.Initialized();
  EXPECT_EQ(next.PlayBgm("new"), 0) << "there is no listener yet";
  EXPECT_EQ(Steps(2), "path " + data + "|path " + app + "|load music|");
  EXPECT_EQ(next.GetSceneObject().GetChildren().size(), 1);
  // Only the downloaded bank has "new", so this post proves that it won over the packed one. It
  // also shows that the engine still runs after the older service was destroyed.
  EventSystem::SendEvent(EventType::PlayBgm, "new", 0);
  EXPECT_EQ(Heard(), "post new on OBJBGMLinstener|");

  // The bank is found only once the language names its folder.
  EXPECT_FALSE(next.LoadBank("voices"));
  Audio::SetCurrentLanguage("thai");
  EXPECT_TRUE(next.LoadBank("voices"));
}

TEST_F(SoundManagerTest, BanksAreCounted) {
  // LoadBank returns true only when the call itself loads the bank, and music is already loaded by
  // the service. A callback for a loaded bank is told at once; the others wait for the next frame,
  // which is why `told` holds only music at the end. Passing `told` to assert as the message shows
  // the real text on failure.
  Lua(R"(
    sounds = Mordane.SoundManager.Instance
    assert(sounds:LoadBank("music") == false)
    sounds:UnLoadBank("music")
    sounds:UnLoadBank("never")
    assert(sounds:LoadBank("") == false)
    told = ""
    local function Tell(what) return function(result) told = told .. what .. " " .. tostring(result) .. ", " end end
    assert(sounds:LoadBank("broken", Tell("broken")) == false)
    sounds:LoadBankAsync("dogs", Tell("dogs"))
    sounds:LoadBankAsync("dogs", Tell("again"))
    sounds:LoadBankAsync("rats", Tell("rats"))
    sounds:LoadBankAsync("cats", Tell("cats"))
    sounds:UnLoadBank("cats")
    sounds:LoadBankAsync("cats", Tell("cats later"))
    sounds:LoadBankAsync("music", Tell("music"))
    assert(told == "music true, ", told))");
  EXPECT_TRUE(Logged().starts_with("sound bank broken.json: ")) << "its folder is that of the packed game";
  EXPECT_EQ(Steps(1), "load dogs|load cats|");
  // Cats was unloaded before its first request was served, so that one is told false while the
  // later request still succeeds. One count is left, and a single unload frees the bank.
  Lua(R"(
    assert(told == "music true, broken nil, dogs true, again true, rats false, cats false, cats later true, ", told)
    sounds:UnLoadBank("cats"))");
  EXPECT_EQ(Heard(), "unload cats|");
  EXPECT_NE(Logged().find(fmt::format("Name: Bank ID: {}\t", Id("rats"))), std::string::npos);

  sounds.PlaySFX("bark", &dog);
  // Dogs was requested twice, and music once by the service and once by the script, so both counts
  // fall from 2 to 1 and neither bank goes.
  for (const char* bank : {"dogs", "music"}) sounds.UnLoadBank(bank);
  EXPECT_EQ(Heard(), "post bark on Dog|");
  // Now both reach 0. Sounds of a bank are ended before it is unloaded, and the third call, for a
  // music bank that is already gone, is ignored.
  for (const char* bank : {"dogs", "music", "music"}) sounds.UnLoadBank(bank);
  EXPECT_EQ(Heard(), "end bark on Dog|unload dogs|unload music|");

  // A window and a timeline may write the name of their bank differently.
  for (const char* bank : {"dogs", "Dogs"}) sounds.LoadBank(bank);
  // Both spellings count for one bank: two loads less one unload leave 1, so no unload is heard.
  sounds.UnLoadBank("Dogs");
  EXPECT_EQ(Heard(), "load dogs|");
}

TEST_F(SoundManagerTest, ScriptsPlayByCallAndByEvent) {
  Fighter& hero = Hero({1, 2, 3});
  hero.GetSceneObject().SetName("Hero");
  CharacterManager::SetMainPlayer(&hero);
  const std::string ears = " on OBJBGMLinstener|";
  // The cases share one running engine and build on each other: the hum that stop_music ends was
  // started by the case before, and the seek needs the song to be playing. Keep their order.
  const std::pair<const char*, std::string> cases[] = {
      {"assert(sounds:PlayBgm('') == 0 and sounds:PlaySFX('') == 0) sounds:StopEvent(0)", ""},
      {"assert(sounds:PlayBgm(nil) == 0 and sounds:PlaySFX(nil) == 0 and not sounds:LoadBank(nil))", ""},
      {"sounds:SeekOnEvent(nil, true, 1) sounds:UnLoadBank(nil)", ""},
      {"sounds:StopEvent(sounds:PlayBgm('hum'))", "post hum" + ears + "end hum" + ears},
      {"Send(701, 'pong')", "post pong" + ears},
      {"Send(701, 'pong', 0, Mordane.CharacterManager.MainPlayer)", "post pong on Hero|"},
      {"Send(700, 'hum', 0)", "post hum" + ears},
      {"Send(700, 'song', 1)", "post stop_music" + ears + "end hum" + ears + "post song" + ears},
      {"Send(700, '', 2)", "post stop_mus_battle" + ears},
      {"Send(700, nil, 2)", "post stop_mus_battle" + ears},
      {"sounds:SeekOnEvent('song', true, 0.5)", "seek song on OBJBGMLinstener to 0.5|"},
      {"sounds:SetVolume(0.5, true)", "set volume_music to 50|"},
      {"sounds:SetVolume(0.5, false)", "set volume_sfx to 50|set volume_vo to 50|"},
      {"id = sounds:PlaySFX('ping', nil, heard, function(self, e) self[#self + 1] = e.PlayingId end)",
       "post ping" + ears},
  };
  // Has to run before the cases, which use these globals. Send leaves the value at 0 when none is
  // given.
  Lua(R"(
    sounds, heard = Corvane.SingletonComponent_Mordane_SoundManager.Instance, {}
    function Send(type, name, value, character)
      local event = Mordane.EventParameter.New()
      event.StringValue1, event.value1, event.Character1 = name, value or 0, character
      Mordane.EventSystem.SendEvent(type, event)
    end)");
  for (const auto& [script, heard] : cases) {
    Lua(script);
    EXPECT_EQ(Heard(), heard) << script;
  }
  Steps(1);
  // None of the cases runs a frame, so the song ends in the second frame after them.
  EXPECT_EQ(Steps(1), "end song" + ears) << "it has faded";
  Steps(5);
  // The callback gets `heard` as its self and is called once, with the id that PlaySFX returned.
  Lua("assert(#heard == 1 and heard[1] == id)");

  // Without a main player the listener stays where it last followed one, although the hero moves
  // away.
  CharacterManager::SetMainPlayer(nullptr);
  hero.SetPosition({});
  Steps(1);
  ExpectNear(sounds.OBJDefalutListener->GetPosition(), {1, 2, 3});

  // Checked here because the next call is meant to log.
  EXPECT_EQ(Logged(), "");
  sounds.OBJDefalutListener = nullptr;  // as in the first frame
  Lua("assert(sounds:PlayBgm('hum') == 0)");
  EXPECT_TRUE(Logged().starts_with("no music can play before the end of the first frame: hum"));

  // The extra load raises the count of music to 2, yet OnDestroy unloads it. The event sent
  // afterwards posts nothing, so the service no longer listens.
  Lua("sounds:LoadBank('music') sounds:OnDestroy() Send(700, 'hum', 1)");
  EXPECT_EQ(Steps(2), "unload music|");
  EXPECT_FALSE(Audio::IsInitialized());
  EXPECT_EQ(Logged(), "");
}

}  // namespace
}  // namespace Mordane

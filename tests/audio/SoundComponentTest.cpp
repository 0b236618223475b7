/*
 * Tests the components that turn effects, animations, widgets and bank records into calls to the
 * sound engine. Most tests build a box from JSON, let some frames pass with Steps and compare the
 * calls, which are listed in order and separated by bars. Steps and Heard return only what is new
 * since the last look, so the order of the checks matters, and an extra check between two others
 * would take calls away from the later one. Logged does the same for the log.
 */
#include "mordane/audio/AudioDiagnostics.h"
#include "mordane/audio/BankLoaders.h"
#include "mordane/engine/Clock.h"
#include "mordane/engine/objects/Animator.h"
#include "mordane/engine/ui/Controls.h"
#include "mordane/engine/ui/Pointers.h"
#include "mordane/resources/PathHelper.h"
#include "shared/SoundFixture.h"

namespace Mordane {
namespace {

using SoundComponentTest = SoundFixture;

TEST_F(SoundComponentTest, AnEffectSoundsAfterItsDelayAndFadesWhenHidden) {
  // The fade time is given in seconds and limited to the range 0 to 10: 0.2 becomes 200 ms, 15
  // becomes 10000 ms and -1 becomes 0 ms.
  for (const auto& [fade, milliseconds] : {std::pair{0.2, 200}, {15, 10000}, {-1, 0}}) {
    // At half speed the delay of 0.5 takes twice as many frames, so 6 steps are too few and 11 are
    // enough.
    Time::scale = 0.5f;
    SceneObject& box =
        Box(fmt::format(R"({{"type": "FXSound", "TimeDelay": 0.5, "DisabledEvents": [{{"name": "pong"}}, {{}}],
        "EnabledEvents": [{{"name": "hum", "StopOnDisable": true, "FadeOutTime": {}}}, {{"name": "song"}}, {{}}]}})",
                        fade));
    EXPECT_EQ(Steps(6), "");
    box.SetActive(false);
    // Hiding the box drops the sounds that still wait for their delay, as 20 further steps don't
    // bring them. The song has no StopOnDisable and gets no stop, and the records without a name
    // do nothing.
    EXPECT_EQ(Steps(20), fmt::format("Stop hum on Box in {} ms Linear|Stop pong on Box in 0 ms Linear|", milliseconds));
    box.SetActive(true);
    // Showing the box again starts the delay from the beginning.
    EXPECT_EQ(Steps(11), "post hum on Box|post song on Box|");
    box.Destroy();
    EXPECT_TRUE(Steps(2).starts_with("end hum on Box|end song on Box|"));
  }
  EXPECT_EQ(Logged(), "");
}

// Two sources of sound are mixed here: the behaviour of the state, which acts on entering and
// leaving it, and the events on its time line. Of the two events at 0.05, only the one named
// PlayAnimationSound is heard, and its "ping|pong" is split into two sounds.
TEST_F(SoundComponentTest, AnimationsSoundAtTheirStatesAndEvents) {
  SceneObject& box = Box(R"({"type": "AnimationEventSound"}, {"type": "Animator", "controller": {"states": [
      {"name": "idle"},
      {"name": "run", "length": 1, "events": [[0.05, "PlayAnimationSound", "ping|pong"], [0.05, "Other", "hum"]],
       "behaviours": [{"type": "AnimationSoundBehaviour", "EnterEvents": [{"name": "hum"}],
                       "ExitEvents": [{"name": "stop_music"}], "Switches": [{"group": "pace", "name": "fast"}]}]}]}})");
  Animator& animator = *box.GetComponent<Animator>();
  animator.Play(NameHash("run"));
  // The first step only enters the state. The events at 0.05 follow in the second.
  EXPECT_EQ(Steps(1), "post hum on Box|switch pace to fast on Box|");
  const std::string step = "post ping on Box|post pong on Box|";
  EXPECT_EQ(Steps(1), step);
  EXPECT_EQ(Logged(), "PlayAnimationSound:ping|PlayAnimationSound:pong|");
  // Ten steps later the state of length 1 has begun its next round, so its events come again, but
  // the enter events don't.
  EXPECT_EQ(Steps(10), "end ping on Box|end pong on Box|" + step) << "in each round";
  animator.Play(NameHash("idle"));
  EXPECT_EQ(Steps(1), "post stop_music on Box|end hum on Box|");
}

// Two components listen to the same widget. UIButtonSound posts on the box itself, while
// MorDaneUISound posts on a shared object, so the object in each line tells which of them has
// spoken.
TEST_F(SoundComponentTest, WidgetsSoundUnderThePointer) {
  SceneObject& box = Box(R"({"type": "Button"},
      {"type": "UIButtonSound", "ClickEvents": [{"name": "ping"}, {"name": "pong"}], "PointerEnterEvent": {"name": "hum"},
       "DragEndEvent": {"name": "song"}},
      {"type": "MorDaneUISound", "bankName": ["Dogs"], "showEventName": "bark", "enableEventName": "ping",
       "downEventName": "pong", "disableEventName": "hum", "destroyEventName": "song"})");
  const std::string ears = " on OBJBGMLinstener|";
  EXPECT_EQ(Steps(1), "post ping" + ears);
  // The show event comes one step after the enable event, together with the load of its bank. The
  // name "Dogs" is heard in lower case.
  EXPECT_EQ(Steps(1), "load dogs|post bark" + ears);
  using enum PointerEvent;
  for (const PointerEvent event : {Enter, Down, BeginDrag, Drag, Up, EndDrag, Click, Exit})
    Pointers::Execute(&box, event, {});
  // Enter gives hum, Down gives pong, EndDrag gives song, and Click gives ping and pong. The other
  // pointer events are silent, though the beginning of the drag shows up in the log.
  EXPECT_EQ(Heard(), "post hum on Box|post pong" + ears + "post song on Box|post ping on Box|post pong on Box|");
  EXPECT_EQ(Logged(), "DragBegin|PostDrag|DragEnd|PostDragEnd|");
  box.Destroy();
  // Destroying the box disables it first, so the disable event precedes the destroy event.
  EXPECT_TRUE(Steps(1).ends_with("post hum" + ears + "post song" + ears));
}

TEST_F(SoundComponentTest, ASliderShowsAndSetsAParameter) {
  sounds.SetVolume(0.5f, true);
  // Takes away the calls made by SetVolume, so that the next check sees only those of the slider.
  Heard();
  Slider& slider = *Box(R"({"type": "Slider"},
      {"type": "UISliderSound", "RTPCGroup": {"name": "volume_music"}, "RTPCValueScale": 100})")
                        .GetComponent<Slider>();
  // The slider takes over the current volume without setting it again.
  EXPECT_EQ(Steps(1), "");
  EXPECT_EQ(slider.GetValue(), 0.5f);
  slider.SetValue(0.25f);
  // The scale of 100 turns the slider's 0.25 into 25.
  EXPECT_EQ(Heard(), "set volume_music to 25|");
}

TEST_F(SoundComponentTest, ABankRecordLoadsAndUnloads) {
  std::string told;
  const auto tell = [&](bool isLoaded) { told += isLoaded ? "yes " : "no "; };
  const auto dogs = New<MorDaneBank>("dogs", tell);
  dogs->LoadBankAsync();
  New<MorDaneBank>("rats", tell)->LoadBankAsync();
  New<MorDaneBank>("", tell)->LoadBankAsync();
  // Nobody is answered within the call itself. The answers come with the next step.
  EXPECT_EQ(told, "");
  EXPECT_EQ(Steps(1), "load dogs|");
  EXPECT_EQ(told, "yes no ");
  EXPECT_EQ(Logged(), fmt::format("KelvAudioManager:Error_Soundbank_Load\tName: Bank ID: {}\tGameObject: Soundbank\t"
                                  "Message: FileNotFound|",
                                  Id("rats")));
  dogs->UnLoad();
  dogs->LoadBank();
  dogs->UnLoad();
  dogs->LoadBankAsync();
  dogs->UnLoad();  // before the bank has loaded
  // The last load is given up before it has begun, so it appears neither as a load nor as an
  // unload.
  EXPECT_EQ(Steps(1), "unload dogs|load dogs|unload dogs|");
}

// Two components hold the same bank, which must be loaded once and unloaded only when both have
// let go of it. A third one names a bank that doesn't exist, to fill the debugger's list of
// errors.
TEST_F(SoundComponentTest, ABankComponentHoldsItsBankAndTheDebuggerHearsOfIt) {
  Clock::SetUtc(0);
  // The zone is given in minutes, so time 0 is shown as one o'clock.
  Clock::SetZone(60);
  auto& debugger = dog.AddComponent<KelvAudioDebugger>();
  SceneObject& first = Box(R"({"type": "KelvAudioBank", "bank": {"name": "dogs"}, "loadsOn": "Awake"})");
  SceneObject& second = Box(R"({"type": "KelvAudioBank", "bank": {"name": "dogs"}, "loadsAsynchronously": true})");
  auto& missing =
      *Box(R"({"type": "KelvAudioBank", "bank": {"name": "rats"}, "loadsOn": "Awake"})").GetComponent<KelvAudioBank>();
  missing.UnloadBank();
  using Lines = std::vector<std::string>;
  const std::string time = "1970-01-01 01:00:00 ";
  EXPECT_EQ(debugger.list_debugger_error,
            (Lines{fmt::format("{}Failed to Load Bank: Bank Id: {} , Result: FileNotFound", time, Id("rats")),
                   fmt::format("{}Failed to Unload Bank: Bank Id: {} , Result: IdNotFound", time, Id("rats"))}));
  EXPECT_EQ(Steps(2), "load dogs|");
  // Both components report a success, although the engine has loaded the bank only once.
  EXPECT_EQ(debugger.list_debugger_msg, Lines(2, fmt::format("{}Success to Load Bank: Bank Id: {}", time, Id("dogs"))));
  first.GetComponent<KelvAudioBank>()->UnloadBank();
  // The first component has already released its hold, so destroying it must not release another.
  first.Destroy();
  EXPECT_EQ(Steps(1), "") << "the hold of the second is not the first one's to release";
  second.Destroy();
  EXPECT_EQ(Steps(1), "unload dogs|");

  for (uint32_t i = 1; i <= 30; ++i) {
    KelvAudioManager::PostEvent("ping", &dog);
    KelvAudioManager::PostEvent(i, &dog);
    KelvAudioManager::SetState(1, i);
  }
  // The lists drop their oldest lines. After 30 rounds the messages are down to 25, all from ping,
  // so the two about the bank are gone. The other two lists begin with round 20.
  EXPECT_EQ(debugger.list_debugger_msg, Lines(25, time + "ping : Dog"));
  EXPECT_EQ(debugger.list_debugger_error.front(), time + "Not found eventId: 20 : Dog");
  EXPECT_EQ(debugger.list_debugger_gamesync.front(), time + "Set State: 1 to: 20");
}

TEST_F(SoundComponentTest, IdleBanksGoOnceManySoundsPlay) {
  auto& automation = KelvAudioSourceAutomation::GetInstance();
  // The post returns an id although the bank isn't loaded. Only the log tells of it.
  EXPECT_NE(automation.PostEventWithSoundbank("ping", "music", &dog), 0);
  EXPECT_EQ(Logged(), "KelvAudioStudio: Not load bank music yet!|");
  automation.LoadBank("dogs");
  automation.LoadBank("cats");
  for (int i = 0; i < 2; ++i) automation.PostEventWithSoundbank("bark", "dogs", &dog);
  // Gives the barks time to end, so that nothing from the bank dogs is playing any more.
  Steps(10);
  for (int i = 0; i < 24; ++i) automation.PostEventWithSoundbank("purr", "cats", &dog);
  automation.LoadBank("cats");  // loading it again does not reset the count of its sounds
  EXPECT_EQ(Heard().find("unload"), std::string::npos);
  for (int i = 0; i < 2; ++i) automation.PostEventWithSoundbank("purr", "cats", &dog);
  // With 24 purrs nothing is unloaded. The 25th makes dogs go, while cats stays because its sounds
  // are playing, and the 26th finds nothing more to unload.
  EXPECT_EQ(Heard(), "post purr on Dog|unload dogs|post purr on Dog|");
}

TEST_F(SoundComponentTest, TheSphereToolShowsHowFarEachEmitterIsHeard) {
  auto& tool = SceneObject::Create("Tool").AddComponent<KelvAudioAttenuationSphereTool>();
  SceneObject& gone = Box("");
  for (SceneObject* emitter : {&gone, &dog, &dog}) sounds.PlaySFX("ping", emitter);
  sounds.PlaySFX("hum", &dog);
  gone.Destroy();
  const auto spheres = tool.OnDrawGizmos();
  // Four sounds were played, but one emitter is gone and the other three sounds share the dog,
  // which leaves a single sphere.
  ASSERT_EQ(spheres.size(), 1);
  EXPECT_EQ(spheres[0].label, "Dog");
  EXPECT_EQ(spheres[0].radius, 30);
  tool.SetEnabled(false);
  tool.SetEnabled(true);
  // Switching the tool off makes it forget the emitters it has gathered.
  EXPECT_TRUE(tool.OnDrawGizmos().empty());
}

TEST_F(SoundComponentTest, ABankIsLoadedFromMemory) {
  const TemporaryFolder app;
  Application::packagedFolder = app.ToString();
  const std::string image = R"({"name": "fire", "events": {"Play_Woodfire": {"loops": true}}})";
  WriteFile(PathHelper::GetAssetsUrl() + DataLoader::BankFile, image);
  dog.AddComponent<DataLoader>();
  // The event is posted in lower case, though the bank spells it Play_Woodfire.
  EXPECT_EQ(Steps(1), "load fire|post play_woodfire on Dog|");

  alignas(16) char shifted[100] = {};
  // The array is aligned to 16 bytes, so an image that starts one byte later is certain to be
  // unaligned. It has to fit into the remaining 99 bytes.
  std::ranges::copy(image, shifted + 1);
  uint32_t id = 0;
  EXPECT_EQ(KelvAudioManager::LoadBank(shifted + 1, image.size(), id), SoundResult::UnalignedMemory);
}

}  // namespace
}  // namespace Mordane

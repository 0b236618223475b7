/*
 * Plays sequences with sound clips and compares what the engine hears with expected text. Sequence
 * builds a box with one clip from pieces of JSON, and Listen runs it in frames of 0.125 s and puts
 * the frame's number before what was heard in it. Frame n shows the sequence at its start time
 * plus n * 0.125 s, and the expected numbers follow from that.
 */
#include "mordane/engine/sound/Sequencer.h"
#include "shared/SoundFixture.h"

namespace Mordane {
namespace {

class SoundTrackTest : public SoundFixture {
 protected:
  // The pieces are pasted in as they are: `sequencer` must be empty or end with a comma, while
  // `clip` and `asset` must not be empty, since a comma stands next to each. Doubled braces are
  // literal ones for fmt.
  static Sequencer& Sequence(const std::string& sequencer, const std::string& clip, const std::string& asset) {
    return *Box(fmt::format(R"({{"type": "Sequencer", {} "tracks": [{{"type": "SoundEventTrack", "clips": [
                                {{{}, "asset": {{"type": "SoundEventPlayable", {}}}}}]}}]}})",
                            sequencer, clip, asset))
                .GetComponent<Sequencer>();
  }
  // Runs frames of 0.125 s. Returns what was heard, after the number of its frame: "0 post pong|3 end pong|".
  std::string Listen(int frames) {
    std::string all;
    for (int frame = 0; frame < frames; ++frame) {
      World::Step(0.125f);
      if (const std::string heard = Heard(); !heard.empty()) all += fmt::format("{} {}", frame, heard);
    }
    // Each sound here is on the box, so its name, 7 characters with the blanks, is cut out.
    for (size_t at; (at = all.find(" on Box")) != all.npos;) all.erase(at, 7);
    return all;
  }
};

TEST_F(SoundTrackTest, AClipPlaysItsEvent) {
  struct Case {
    const char *name, *sequencer, *clip;
    std::string asset, heard;
  };
  // A stop of 0 ms ends the song in the same frame, so both lines share one number.
  const std::string song = R"("soundEvent": {"name": "song"})", stop = "Stop song in 0 ms Linear|end song|";
  // A start inside a clip seeks by a fraction of the clip's length, 0.5 / 2 = 0.25, or of the
  // event's known length, 0.5 / 4 = 0.125. An ease-in pauses the sound at once and resumes it with
  // the fade; a blend-out of 0.25 s starts its stop at 0.75 s, frame 6. The retriggered pong
  // starts again at 0.375 s with a seek to 0.25, which fits a length of 0.3 s: 0.075 / 0.3.
  for (const Case& c : std::vector<Case>{
           {"for its length", "", R"("start": 0.25, "duration": 1)", song, "2 post song|10 " + stop},
           {"and lets it run on", "", R"("duration": 1)", song + R"(, "StopEventAtClipEnd": false)", "0 post song|"},
           {"from the middle", R"("time": 0.5,)", R"("duration": 2)", song, "0 post song|seek song to 0.25|12 " + stop},
           {"by its known length", R"("time": 0.5,)", R"("duration": 2)",
            song + R"(, "eventDurationMin": 4, "eventDurationMax": 4)", "0 post song|seek song to 0.125|12 " + stop},
           {"not after a jump", R"("time": 1.25,)", R"("duration": 2)", song, ""},
           {"with fades", "", R"("duration": 1, "easeIn": 0.5, "blendOut": 0.25)", song + R"(, "blendInCurve": "Sine")",
            "0 post song|Pause song in 0 ms Linear|Resume song in 500 ms Sine|6 Stop song in 250 ms Linear|8 end "
            "song|"},
           {"once", "", R"("duration": 1)", R"("soundEvent": {"name": "pong"})", "0 post pong|3 end pong|"},
           {"again when it is over", "", R"("duration": 0.625)",
            R"("soundEvent": {"name": "pong"}, "retriggerEvent": true)",
            "0 post pong|3 end pong|post pong|seek pong to 0.25|5 end pong|"},
           {"in each round", R"("loops": true,)", R"("duration": 0.75)", song,
            "0 post song|6 " + stop + "post song|12 " + stop + "post song|"},
           {"but no empty one", "", R"("duration": 1, "easeIn": 0.5)", R"("soundEvent": {})", ""},
       }) {
    Sequencer& sequencer = Sequence(c.sequencer, c.clip, c.asset);
    EXPECT_EQ(Listen(14), c.heard) << c.name;
    // Two more frames let the box go, and their text is dropped, so the next case starts in
    // silence.
    sequencer.GetSceneObject().Destroy();
    Steps(2);
  }
  EXPECT_EQ(Logged(), "");
}

TEST_F(SoundTrackTest, ScrubbingPlaysASnippet) {
  Sequencer& sequencer =
      Sequence(R"("playsOnEnable": false,)", R"("duration": 2)", R"("soundEvent": {"name": "song"})");
  sequencer.Evaluate(0.5f);
  // The snippet's fade of 100 ms is shorter than a frame, so it starts and ends in frame 0.
  EXPECT_EQ(Listen(2), "0 post song|seek song to 0.25|Stop song in 100 ms Linear|end song|");
  sequencer.Play();
  // 0.125 is again the 0.5 s of the scrub, now taken of 4 s instead of the clip's 2 s.
  EXPECT_EQ(Listen(1), "0 post song|seek song to 0.125|") << "the play goes on where the scrub stood";
}

TEST_F(SoundTrackTest, ASoundOnAnotherObjectEndsWithItsSequence) {
  const auto stage = Template::Parse(R"({"name": "Stage", "children": [{"name": "Singer"}], "components": [
      {"type": "Sequencer", "tracks": [
        {"type": "SoundSwitchTrack", "clips": [{"duration": 9, "asset": {"type": "SoundSwitchPlayable",
                                                "soundSwitch": {"group": "room", "name": "hall"}}}]},
        {"type": "SoundEventTrack", "clips": [{"duration": 9, "asset": {"type": "SoundEventPlayable",
                                               "soundEvent": {"name": "hum"}, "emitterObjectRef": "Singer"}}]}]}]})",
                                     "stage");
  SceneObject& object = stage->Instantiate();
  // The switch must be set before the hum is posted.
  EXPECT_EQ(Steps(5), "switch room to hall on Stage|post hum on Singer|");
  // Once detached, the singer outlives the stage, so the hum can only end because its sequence
  // does.
  object.FindChild("Singer")->SetParent(nullptr);
  object.Destroy();
  EXPECT_EQ(Steps(1), "Stop hum on Singer in 0 ms Linear|end hum on Singer|");
}

}  // namespace
}  // namespace Mordane

#pragma once
#include "mordane/engine/objects/SceneObject.h"

// Authored sequences: tracks of clips, each of which has a behaviour while the sequence plays.
namespace Mordane::Engine {

// The place of a clip on its track, in seconds.
struct ClipPlace {
  float start = 0, duration = 0;
  float easeIn = 0, easeOut = 0;    // fades from and to silence
  float blendIn = 0, blendOut = 0;  // overlap with its neighbors
};
DESCRIBE(ClipPlace, start, duration, easeIn, easeOut, blendIn, blendOut)

// How far a clip has come, in seconds since its start.
struct ClipFrame {
  float time, previousTime;  // `previousTime` is 0 if the clip has just begun
  float duration;
  bool isScrubbing;  // the sequence is shown at this time, but does not play
};

// Order in a frame: clips that have ended pause, clips that begin play, then all current clips are prepared, then
// processed.
struct ClipBehaviour : Counted {
  virtual void OnBehaviourPlay(const ClipFrame&) {}
  virtual void PrepareFrame(const ClipFrame&) {}
  virtual void ProcessFrame(const ClipFrame&) {}
  virtual void OnBehaviourPause() {}
};

// What a clip does, as set by its author.
struct ClipAsset : Counted {
  virtual Ref<ClipBehaviour> CreatePlayable(SceneObject& owner) const = 0;
};
DESCRIBE(ClipAsset)

struct SequenceClip : ClipPlace {
  Ref<ClipAsset> asset;
};
DESCRIBE(SequenceClip, asset)

struct SequenceTrack : Counted {
  std::vector<SequenceClip> clips;

  virtual void CreateTrackMixer() {}  // before the behaviours of its clips are made
};
DESCRIBE(SequenceTrack, clips)

// Plays its tracks by game time, after the animators of each frame, up to the end of the last clip.
class Sequencer : public Component {
 public:
  std::vector<Ref<SequenceTrack>> tracks;
  bool playsOnEnable = true;
  bool loops = false;

  void Play();  // from `time` on
  void Pause();
  void Stop();              // also goes back to the beginning
  void Evaluate(float at);  // shows this moment at once; scrubs unless it is playing
  bool IsPlaying() const { return isPlaying; }
  float time = 0;

  void OnEnable() override;
  void OnDisable() override;

 private:
  struct RunningClip {
    ClipPlace place;
    Ref<ClipBehaviour> behaviour;
    bool isInside = false;
    float time = 0;
  };
  void Step();
  void Build();
  void Show();
  void LeaveAll();

  std::vector<RunningClip> running;
  bool isPlaying = false;
  bool begins = false;  // the next frame is the first after Play, and shows `time` as it is
};
DESCRIBE(Sequencer, tracks, playsOnEnable, loops, time)

}  // namespace Mordane::Engine

#pragma once
#include "mordane/engine/render/Camera.h"

namespace Mordane::Engine {

// Stands for a video, of which only the length is known.
struct VideoClip : Counted {
  int frameCount = 0;
  float frameRate = 30;
};
DESCRIBE(VideoClip, frameCount, frameRate)

// Plays a clip in real time, stretched over the far plane of a camera. It only advances while it is enabled.
class VideoPlayer : public Component {
 public:
  void Prepare(std::function<void()> ready);  // calls `ready` in the next frame
  void Play() { isPlaying = true; }
  void Stop();
  bool IsPlaying() const { return isPlaying; }
  int GetFrame() const;  // the one that is shown

  void Update() override;
  void DropCallbacks() override { onPrepared = onEnd = {}; }

  Ref<VideoClip> clip;
  Ref<Camera> targetCamera;
  int startFrame = 0;
  std::function<void()> onEnd;  // called after the last frame, when it has stopped

 private:
  std::function<void()> onPrepared;
  int64_t preparingSince = 0;  // value of Time::frame
  bool isPlaying = false;
  double playedSeconds = 0;
};
DESCRIBE(VideoPlayer, clip, targetCamera, startFrame)

}  // namespace Mordane::Engine

#pragma once
#include "mordane/engine/render/VideoPlayer.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Plays a clip from the built-in resources behind everything that the camera on its object shows.
class VideoController : public Component {
 public:
  // Calls `started` when the clip is ready, just before its first frame. While a clip is playing, this only replaces
  // the callback. Throws if the clip is missing. Without a path nothing plays.
  void Play(std::function<void()> started);
  void OnEndCallback(std::function<void()> ended) { onEnd = std::move(ended); }  // called only for the next end
  void Stop();                                                                   // does not call the end callback

  void OnDestroy() override { Stop(); }
  void DropCallbacks() override { onStart = onEnd = {}; }

  int skipFrame = 0;  // the frame at which it starts
  std::string path;   // "videos/opening"

 private:
  Ref<VideoClip> LoadClip() const;

  Ref<VideoPlayer> videoPlayer;
  std::function<void()> onStart, onEnd;
};
DESCRIBE_CLASS(VideoController)

}  // namespace Mordane

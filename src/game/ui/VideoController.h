#pragma once
#include "Mordane.h"
#include "engine/ui/VideoPlayer.h"

namespace Mordane {

// Plays a clip of the built-in resources behind all that the camera on its object shows.
class VideoController : public Component {
 public:
  // The callback runs when the clip is ready, just before its first frame. While a clip plays, only the callback is
  // replaced. Throws when the clip is missing; without a path nothing plays.
  void Play(std::function<void()> started);
  void OnEndCallback(std::function<void()> ended) { onEnd = std::move(ended); }  // for the next end alone
  void Stop();                                                                   // without the end callback

  void OnDestroy() override;

  int skipFrame = 0;  // the frame at which it starts
  std::string path;   // "videos/opening"

 private:
  Ref<VideoClip> LoadClip() const;

  Ref<VideoPlayer> videoPlayer;
  std::function<void()> onStart, onEnd;
};
DESCRIBE_CLASS(VideoController)

}  // namespace Mordane

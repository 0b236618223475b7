/*
 * Adds up unscaled time while playing and derives the shown frame from it, so pausing the scaled
 * time does not stop a video.
 */
#include "mordane/engine/render/VideoPlayer.h"

#include "mordane/engine/Time.h"

namespace Mordane::Engine {

void VideoPlayer::Prepare(std::function<void()> ready) {
  onPrepared = std::move(ready);
  preparingSince = Time::frame;
}

void VideoPlayer::Stop() {
  onPrepared = {};
  isPlaying = false;
  playedSeconds = 0;
}

int VideoPlayer::GetFrame() const {
  if (!clip) return 0;
  // Starting at frame 30, two seconds at 30 frames per second lead to frame 90.
  const double frame = std::max(startFrame, 0) + playedSeconds * static_cast<double>(clip->frameRate);
  const bool hasMore = clip->frameRate > 0 && frame < clip->frameCount;
  return hasMore ? static_cast<int>(frame) : clip->frameCount;
}

void VideoPlayer::Update() {
  // Emptied before the call, so `ready` may call Prepare again.
  if (onPrepared && Time::frame > preparingSince) return std::exchange(onPrepared, {})();
  if (!isPlaying || !clip) return;
  playedSeconds += static_cast<double>(Time::unscaledDelta);
  if (GetFrame() < clip->frameCount) return;
  // Stopping first lets the callback start the clip again.
  Stop();
  if (const auto callback = onEnd) callback();
}

}  // namespace Mordane::Engine

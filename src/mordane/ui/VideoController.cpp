/*
 * Plays one clip at a time through a VideoPlayer that is added for the clip and destroyed by Stop.
 * Play loads the clip, sets up the player and starts it once it is prepared; the end of the clip
 * leads back through Stop to the end callback.
 */
#include "mordane/ui/VideoController.h"

#include "mordane/engine/Application.h"
#include "mordane/engine/files/File.h"
#include "mordane/engine/files/Json.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/resources/PathHelper.h"

namespace Mordane {

// The path "videos/opening" leads to the file "videos/opening.json". An empty path gives a null
// clip, while a missing file throws.
Ref<VideoClip> VideoController::LoadClip() const {
  if (path.empty()) return {};
  const auto file = PathHelper::FindInside(Application::resourcesFolder, path + ".json");
  if (!file) throw std::runtime_error("the built-in resources lack the video " + path);
  return FromJson<Ref<VideoClip>>(ReadFile(*file), *file);
}

void VideoController::Play(std::function<void()> started) {
  onStart = std::move(started);
  if (videoPlayer) return;
  // Loaded before the player is added, so that a missing clip throws without leaving a player
  // behind.
  const Ref<VideoClip> clip = LoadClip();
  VideoPlayer& player = GetSceneObject().AddComponent<VideoPlayer>();
  videoPlayer = &player;
  player.clip = clip;
  player.targetCamera = GetSceneObject().GetComponent<Camera>();
  player.startFrame = skipFrame;
  player.onEnd = [self = Ref(this)] {
    if (!self) return;
    // Stops first, so that the old player is already given up when the callback runs.
    self->Stop();
    if (self->onEnd) std::exchange(self->onEnd, {})();  // the callback may set the next one
  };
  if (!clip) return;
  player.Prepare([self = Ref(this), &player] {
    player.Play();  // before the callback, which may stop the player or throw
    // Reads onStart only now, so a callback replaced during the preparation counts. The copy stays
    // alive even if the callback calls Play and replaces onStart.
    if (const auto callback = self ? self->onStart : nullptr) callback();
  });
}

// Does nothing without a player, so it may be called repeatedly. The end callback stays set for a
// later clip.
void VideoController::Stop() {
  if (!videoPlayer) return;
  videoPlayer->Stop();
  videoPlayer->Destroy();
}

SCRIPT_CLASS(VideoController, FIELD(skipFrame), FIELD(path), OPERATION(Play), OPERATION(OnEndCallback), OPERATION(Stop))

}  // namespace Mordane

#pragma once
#include "mordane/engine/objects/Scene.h"

namespace Mordane::Engine {

// A scene that is being loaded. SceneManager does this for the scripts.
//
// Loads from an open bundle. The load advances and ends at the start of a frame, when listeners are called, too.
class SceneLoading final : public Counted {
 public:
  static constexpr float ReadyProgress = 0.9f;  // it waits here for `allowsActivation`

  // If the scene is missing or broken, the error is logged, and the load ends with `hasFailed`.
  static Ref<SceneLoading> Start(std::string sceneName, bool additive);
  void Cancel() { isDone = true; }  // the scene is never loaded
  static void UnloadLater(Scene& scene);

  // Called for every scene that was loaded or unloaded, as long as the owner lives.
  using Listener = std::function<void(Scene& scene, bool isLoaded)>;
  static void Listen(Counted& owner, Listener listener);

  float progress = 0;            // 0 to 1
  bool allowsActivation = true;  // false holds the load at a progress of 0.9
  bool isDone = false, hasFailed = false;

 private:
  friend class Scene;
  static struct SceneTraffic& GetTraffic();
  static void Announce(Scene& scene, bool isLoaded);
  static void Step();
  void Advance();

  std::string name;
  bool isAdditive = false;
};
DESCRIBE(SceneLoading, progress, allowsActivation, isDone, hasFailed)

}  // namespace Mordane::Engine

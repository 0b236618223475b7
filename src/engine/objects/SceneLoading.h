#pragma once
#include "engine/objects/Scene.h"

namespace engine {

// The load of a scene from an open bundle. It goes on, and like all notices of scenes it ends, at the start of a frame.
class SceneLoading final : public Counted {
 public:
  static constexpr float ReadyProgress = 0.9f;  // it waits here until it may activate the scene

  // A scene that is missing or broken is logged: the load is done then, and has failed.
  static Ref<SceneLoading> Start(std::string sceneName, bool additive);
  void Cancel() { isDone = true; }  // the scene never comes
  static void UnloadLater(Scene& scene);

  // Hears of every scene that has come or gone, for as long as its owner lives.
  using Listener = std::function<void(Scene& scene, bool isLoaded)>;
  static void Listen(Counted& owner, Listener listener);

  float progress = 0;
  bool allowsActivation = true;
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

}  // namespace engine

#pragma once
#include "mordane/engine/objects/Scene.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/resources/LoadComponent.h"

namespace Mordane {

class RepeatedLoadingException : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

// Loads, shows, hides and unloads whole scenes by name. Unknown names are ignored.
class SceneManager final : public Corvane::SingletonComponent<SceneManager> {
 public:
  using Callback = std::function<void()>;

  // Loads a scene beside the open ones, or without `additive` in their place: the canvas, the fighters and all other
  // objects are then destroyed, unless KeepAcrossScenes was called for them. Calls `callback` when the scene is there,
  // just before its components start: its SceneEnvironment does not know the ground and the light yet. Throws if a
  // scene of this name is known and not yet gone. If the scene is missing or broken, that is logged, and `callback` is
  // never called.
  void LoadScene(const std::string& scenePath, const std::string& sceneName, bool additive, Callback callback);
  // Unloads a scene and then calls `callback`. Does nothing if the scene is being unloaded already. If it is still
  // loading, the callback of LoadScene is never called.
  void UnloadScene(const std::string& sceneName, Callback callback = {});
  void ShowScene(const std::string& sceneName) { SetVisible(sceneName, true); }
  // Hides a scene. One that is still loading does not open until it is shown.
  void HideScene(const std::string& sceneName) { SetVisible(sceneName, false); }
  void SetActiveScene(const std::string& sceneName);  // new objects then belong to this scene, which must be loaded

  float GetSceneLoadingProgress(const std::string& sceneName) const;  // 0 to 1; 1 is reached a frame before it opens
  SceneObject* GetRootObjectOfScene(const std::string& objName, const std::string& sceneName) const;
  bool HasUnloadingScene() const;

  void Awake() override;

 private:
  enum class ESceneLoadingState { ELoading, ELoaded, EUnloading };
  struct SceneData : Counted {
    bool Additive = false;
    Callback LoadedCallback, UnloadedCallback;
    int LoadingID = -1;  // of its bundle
    float LoadingProgress = 0;
    ESceneLoadingState LoadingState = ESceneLoadingState::ELoading;
    Ref<Engine::Scene> Scene;
    bool Visible = true;
  };

  SceneData* Find(const std::string& sceneName) const;
  void SetVisible(const std::string& sceneName, bool isVisible);
  Routine Load(std::string sceneName, Ref<SceneData> data);
  void OnSceneLoaded(Scene& scene);
  void Forget(const std::string& sceneName);

  Ref<Corvane::LoadComponent> loader;
  std::map<std::string, Ref<SceneData>> sceneDatas;
};
DESCRIBE_CLASS(SceneManager)

// Colors of the light on the ground, baked into a square grid.
struct SceneLightmapData : Counted {
  Color GetLightmapColor(const Vector3& position) const;  // white outside the grid
  Color GetLightmapColor(int x, int y) const;

  Vector2 Original, Step;  // corner of the first cell and size of each, along x and z
  float HDRParam = 0;      // brightness of a full byte
  int Resolution = 0;      // cells on a side
  std::vector<uint8_t> RGBColors;
};
DESCRIBE(SceneLightmapData, Original, Step, HDRParam, Resolution, RGBColors)

}  // namespace Mordane

#pragma once
#include "engine/render/Camera.h"
#include "presentation/scene/SceneSingleton.h"

namespace Mordane {

// A mirror, as water or a polished floor is: the plane through its object, facing that one's up. In each frame it draws
// what the main camera would see in it, for the shaders.
class SceneReflection final : public SceneSingleton<SceneReflection> {
 public:
  // For the whole game, and all scenes to come. It is closed at first.
  static void OpenReflection() { Switch(true); }
  static void CloseReflection() { Switch(false); }

  void OnEnable() override;
  void Update() override;
  void OnDisable() override;

  int ReflectionMapSize = 256;  // pixels on a side; counts when it is enabled
  int ReflectionLayerMask = 0;

 private:
  static void Switch(bool isOn);

  Ref<Camera> reflectionCamera;
  Ref<RenderTexture> reflectionMap;
};
DESCRIBE_CLASS(SceneReflection)

}  // namespace Mordane

#pragma once
#include "mordane/engine/objects/SceneSingleton.h"
#include "mordane/engine/render/Camera.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// A mirror, such as water or a polished floor: the plane through its object, which faces the object's up direction. In
// each frame it draws what the main camera would see in it, for the shaders.
class SceneReflection final : public SceneSingleton<SceneReflection> {
 public:
  // Switches reflections on for the whole game, also for later scenes. They are off at first.
  static void OpenReflection() { Switch(true); }
  static void CloseReflection() { Switch(false); }  // switches reflections off for the whole game

  void OnEnable() override;
  void Update() override;
  void OnDisable() override;

  int ReflectionMapSize = 256;  // pixels on a side; read when it is enabled
  int ReflectionLayerMask = 0;  // the layers that it shows

 private:
  static void Switch(bool isOn);

  Ref<Camera> reflectionCamera;
  Ref<RenderTexture> reflectionMap;
};
DESCRIBE_CLASS(SceneReflection)

}  // namespace Mordane

#pragma once
#include "mordane/engine/render/Renderer.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Leaves fading images behind its moving object, in real time. It ends by itself, with the last image.
class GhostShadow final : public Component {
 public:
  float TotalDuration = 3;  // seconds left during which new images appear
  float PerDuration = 2;    // seconds that each one lives
  float TimeInterval = 0.1f;
  float DistanceIntervalSqr = 0.04f;  // squared distance between two images
  Color GhostShadowColor;
  float GhostShadowIntensity = 1;
  std::string GhostShadowShader;
  float GhostShadowScale = 1;

  void Start() override;
  void Update() override;
  void OnDisable() override;

 private:
  struct Item {
    Ref<SceneObject> object;
    Ref<Material> material;
    float leftDuration;
  };
  void Spawn();
  void Fade();

  std::vector<Ref<MeshRenderer>> renderers;  // of the models that existed at the start
  Vector3 lastPosition;
  double lastUnscaledTime = 0;
  std::vector<Item> items;
};
DESCRIBE(GhostShadow, TotalDuration)

}  // namespace Mordane

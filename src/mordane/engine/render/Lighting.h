#pragma once
#include "mordane/engine/objects/SceneSingleton.h"

// Light, shadow and post-processing. These are only stored; nothing is painted.
namespace Mordane::Engine {

DESCRIBE_ENUM(LightType, int32_t, Spot = 0, Directional = 1, Point = 2)

// Shines from its object, along the object's forward direction.
class Light final : public Component {
 public:
  LightType kind = LightType::Directional;
  Color color{1, 1, 1, 1};
  float intensity = 1;
};
DESCRIBE(Light, kind, color, intensity)

// Limits shadows to a box, which has the position, rotation and scale of its object.
class ShadowRegion final : public SceneSingleton<ShadowRegion> {
 public:
  void SetScale(const Vector3& scale) { GetSceneObject().localScale = scale; }
};
DESCRIBE_CLASS(ShadowRegion)

// One effect on the whole picture, such as depth of field.
struct PostProcessEffect : Counted {
  bool active = true;
};
DESCRIBE(PostProcessEffect, active)

struct DepthOfField : PostProcessEffect {};
DESCRIBE(DepthOfField)

// The effects on the picture of a scene.
class PostProcessVolume final : public Component {
 public:
  std::vector<Ref<PostProcessEffect>> profile;
};
DESCRIBE(PostProcessVolume, profile)

}  // namespace Mordane::Engine

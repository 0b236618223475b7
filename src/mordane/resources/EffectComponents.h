#pragma once
#include "mordane/engine/render/Particles.h"
#include "mordane/engine/render/Renderer.h"
#include "mordane/foundation/Modules.h"

// Components that the templates of pooled effects carry.
namespace Mordane {

// How long an effect stays when there are many: those with a low priority are hidden first.
DESCRIBE_ENUM(ResourcePriority, int32_t, Low = 0, Medium = 1, High = 2,
              None = 3)  // not known until the template has arrived

// Which parts of an effect belong to which level of detail, and how soon it is hidden when there are many effects.
class ResourceLodAndPriority : public Component {
 public:
  void SetLod(int lod);  // does nothing unless EnableLod is true

  bool EnableLod = false;
  std::vector<Ref<SceneObject>> Lod0, Lod1;  // what is shown at this level
  ResourcePriority Priority = ResourcePriority::Medium;
};
DESCRIBE(ResourceLodAndPriority, EnableLod, Lod0, Lod1, Priority)

// Moves a texture of its renderer, and blends its color.
class UvOffsetModifier : public Component {
 public:
  void SetUvOffset(float value);  // 0 to 1, from one end of the ranges to the other
  void OnDisable() override { SetUvOffset(0); }

  int TextureType = 0;  // 0 main, 1 mask, 2 melt; any other: none
  bool AllowModifyX = false, AllowModifyY = false, AllowModifyColor = false;
  float OffsetXMin = 0, OffsetXMax = 0, OffsetYMin = 0, OffsetYMax = 0;
  Color FromColor, ToColor;
};
DESCRIBE(UvOffsetModifier, TextureType, AllowModifyX, OffsetXMin, OffsetXMax, AllowModifyY, OffsetYMin, OffsetYMax,
         AllowModifyColor, FromColor, ToColor)

// Gives an effect the color of its element.
class EffectColorModifier : public Component {
 public:
  void ModifyColor(const Color& color);

  Ref<ParticleSystem> Particle;  // may be null, like Trail and CommonEffect
  bool ParticleClear = false;    // removes live particles, so that none keeps the old color
  Ref<TrailRenderer> Trail;      // keeps its transparency
  Ref<Renderer> CommonEffect;
};
DESCRIBE(EffectColorModifier, Particle, ParticleClear, Trail, CommonEffect)

// Lightning from one object to another.
class LightningChain : public Component, public Reusable {
 public:
  // Draws it with the LineRenderer of this object.
  void Initialize(SceneObject& start, SceneObject& end);
  void Update() override;
  void StartAnew() override;

  Ref<SceneObject> StartPoint, EndPoint;  // once it is destroyed, the lightning ends where it was
  bool EnableNoise = false;               // bends the lightning, which then keeps changing its shape
  float NoiseSegmentLength = 0;  // length of a straight part: set the average, and read that of the current shape
  float NoiseSpeed = 0.05f;      // seconds between two shapes

 private:
  void Refresh();

  AuthoredFields<Ref<SceneObject>, Ref<SceneObject>, float> authored;
  Ref<LineRenderer> line;
  float duration = 0;  // age of the current shape
  float averageLength = 0, drawnLength = 0;
  Vector3 startPosition, endPosition;
};
DESCRIBE(LightningChain, StartPoint, EndPoint, EnableNoise, NoiseSegmentLength, NoiseSpeed)

// A straight beam between two points in world space, drawn with all LineRenderers below its object.
class LaserEffect : public Component, public Reusable {
 public:
  void Initialize(const Vector3& start, const Vector3& end);
  void Update() override;
  void StartAnew() override;

  Vector3 StartPoint, EndPoint;             // a change shows at the next refresh
  Ref<SceneObject> StartEffect, EndEffect;  // placed at the ends; each may be null
  float RefreshSpan = 0.05f;                // seconds between refreshes

 private:
  void Refresh();

  AuthoredFields<Vector3, Vector3, Ref<SceneObject>, Ref<SceneObject>, float> authored;
  std::vector<Ref<LineRenderer>> lines;
  float duration = 0;  // since the last refresh
};
DESCRIBE_CLASS(LaserEffect)

// Keeps a reused effect from drawing a trail from the place where it was last shown.
class TrailEffectReset : public Component {
 public:
  void OnEnable() override { StartRoutine(Reset()); }

  bool IsParticle = false;  // the trail is made of particles, not of a TrailRenderer

 private:
  Routine Reset();
};
DESCRIBE(TrailEffectReset, IsParticle)

// Puts the fragments back whenever the effect is shown, and shows its child "center" for the first half second.
class ShatterAutoDestroy : public Component, public Reusable {
 public:
  void Awake() override;
  void OnEnable() override;
  void StartAnew() override;

 private:
  struct Fragment {
    Ref<SceneObject> object;
    Vector3 position;
    Quaternion rotation;
  };
  Routine HideCenter();

  Ref<SceneObject> center;
  std::vector<Fragment> transforms;  // as the template has them
};
DESCRIBE(ShatterAutoDestroy)

class AutoRotate : public Component {
 public:
  void Update() override;

  Vector3 Speed;  // degrees per real second, about each axis

 private:
  Vector3 angles;
  Quaternion turned;  // set from `angles`; any other rotation was set from outside
};
DESCRIBE(AutoRotate, Speed)

// For effects that distort what is behind them: while one is shown, the pipeline keeps a copy of the picture.
class CopyColor : public Component {
 public:
  void OnEnable() override;
  void OnDisable() override;
};
DESCRIBE(CopyColor)

// Hides the body of an effect while the rest fades out, until the effect is shown again.
class DelayRecycleEffect : public Component {
 public:
  void OnDelayRecycle();
  void OnDisable() override;

  std::vector<Ref<SceneObject>> HideObjects;  // the body
};
DESCRIBE(DelayRecycleEffect, HideObjects)

}  // namespace Mordane

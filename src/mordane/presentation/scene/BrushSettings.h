#pragma once
#include "mordane/presentation/scene/GrassData.h"

namespace Mordane {

// The settings of the brush with which a tool paints grass, and the values that it computes from them for each
// instance.
class BrushSettings final : public Counted {
 public:
  // The ranges that a tool offers.
  static constexpr float MinBrushRadius = 0.01f, MaxBrushRadius = 50, MinBrushSoftness = 0, MaxBrushSoftness = 1;
  static constexpr int MinDensity = 1, MaxDensity = 100, DefaultXGapRange = 3, DefaultYGapRange = 1;
  static constexpr float MinRotationLimit = 0, MaxRotationLimit = 360, MinScaleLimit = 0.1f, MaxScaleLimit = 10;
  static constexpr float DefaultColorFactor = 0.67f, MinColorFactor = 0.5f, MaxColorFactor = 1;
  static constexpr float MinDeltaPositionY = -1, MaxDeltaPositionY = 10;
  static constexpr Engine::Color NoGroundColor{0, 0, 0, 0};
  static constexpr const char* TransformMaskFlagNames[] = {"RotationY", "ScaleY", "ScaleXZ"};  // bits 1, 2 and 4
  static constexpr int DefaultTransformMaskFlag = 6;

  Vector3 GetRandomOffset() const;
  // Returns rotation about y, height, width and 0. They are random, or taken from red, green and blue of the mask if
  // its flag says so.
  Vector4 GetScaleRotationParams(Vector2 uv) const;
  Engine::Color GetBrushColor(Vector2 uv) const;  // varied by the red of the vibration texture
  static float HueLerp(float h0, float maskr, float factor);
  static float HSVLerp(float val, float a, float k);  // the value at share k of a range around val that is `a` wide
  void Reset();                                       // resets what shapes the grass, not the look of the tool

  // A texture is copied when it is set; later changes to its pixels don't matter.
  Texture* GetTransformMask() const { return transformMask.source.Get(); }
  void SetTransformMask(Ref<Texture> texture) { transformMask.Set(texture); }
  Texture* GetVibrationTex() const { return vibrationTex.source.Get(); }
  void SetVibrationTex(Ref<Texture> texture) { vibrationTex.Set(texture); }
  bool UseRotationY() const { return TransformMaskFlag & 1; }
  bool UseScaleY() const { return TransformMaskFlag & 2; }
  bool UseScaleXZ() const { return TransformMaskFlag & 4; }
  float GetColorFactor() const { return Color.a; }
  void SetColorFactor(float factor) { Color.a = factor; }
  Vector2 GetCurrentHitPosition2D() const { return {CurrentHitInfo.x, CurrentHitInfo.z}; }

  bool showBrushes = true, showBaseSettings = true, showTransformSettings = true, showColorSettings = true;
  bool showLodSettings = false, showOtherSettings = false;
  Engine::Color BrushCursorColor{1, 0, 0, 0.3f}, BrushCursorBorderColor{1, 0, 0, 0.8f};
  float Radius = 1;
  int Density = 100;
  Vector3 MinRotation, MaxRotation{0, 360, 0}, MinScale{1, 1, 1}, MaxScale{1, 1, 1}, MinOffset, MaxOffset;
  Vector4 TransformMaskST{1, 1, 0, 0};  // scale and offset of the coordinates
  int TransformMaskFlag = DefaultTransformMaskFlag;
  Engine::Color Color{1, 1, 1, DefaultColorFactor}, BackColor, LightmapColor{1, 1, 1, 1};
  float LightmapTexelsPerUnit = 4;
  int MaxLightmapSampleSteps = 20;
  Vector4 VibrationTexST{1, 1, 0, 0};
  float ForeBackVibrationFactor = 0, HVibrationFactor = 0, SVibrationFactor = 0, VVibrationFactor = 0;
  float BrushCenterSoftness = 1, BrushSoftness = 1, DeltaPositionY = 0;
  bool AllGrass = false;
  Mordane::GrassType GrassType = Mordane::GrassType::Stereo;
  bool KeepGap = true;
  int XGapRange = DefaultXGapRange, YGapRange = DefaultYGapRange;
  float GapProbability = 0;
  bool CpuBillboard = false, GpuBillboard = false, SkipCull = false, DrawWiredBounds = false;
  float CullMetric = 60, CullCosAngle = 0.3f, Lod1Metric = 10;
  Vector3 CurrentHitInfo;  // where the brush last met the ground
  bool HasHitInfo = false, UseLightmapColor = false, UseDynamicColor = false;

 private:
  struct Pattern {
    void Set(const Ref<Texture>& texture);
    Engine::Color Sample(Vector2 uv, const Vector4& scaleAndOffset) const;
    Ref<Texture> source, readable;  // the texture that was set, and its copy
  };
  Pattern transformMask, vibrationTex;
};
DESCRIBE_CLASS(BrushSettings)

}  // namespace Mordane

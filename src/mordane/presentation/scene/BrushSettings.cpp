#include "mordane/presentation/scene/BrushSettings.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/math/Random.h"
#include "mordane/engine/script/ScriptClass.h"

namespace Mordane {

namespace {

float Mix(float from, float to, float weight) { return Lerp(from, to, std::clamp(weight, 0.0f, 1.0f)); }

// Hue, saturation and value, each from 0 to 1.
struct Hsv {
  explicit Hsv(const Color& color) : v(std::max({color.r, color.g, color.b})) {
    const float spread = v - std::min({color.r, color.g, color.b});
    if (spread <= 0 || v <= 0) return;
    s = spread / v;
    const float sixths = v == color.r   ? (color.g - color.b) / spread
                         : v == color.g ? 2 + (color.b - color.r) / spread
                                        : 4 + (color.r - color.g) / spread;
    h = sixths / 6 + (sixths < 0 ? 1.0f : 0.0f);
  }
  Color ToColor(float alpha) const {
    const auto part = [&](float start) {
      const float sixths = std::fmod(start + h * 6, 6.0f);
      return v - v * s * std::clamp(std::min(sixths, 4 - sixths), 0.0f, 1.0f);
    };
    return {part(5), part(3), part(1), alpha};
  }

  float h = 0, s = 0, v;
};

}  // namespace

void BrushSettings::Pattern::Set(const Ref<Texture>& texture) {
  if (texture == source) return;
  source = texture;
  readable = texture ? New<Texture>(*texture) : nullptr;
}

Color BrushSettings::Pattern::Sample(Vector2 uv, const Vector4& scaleAndOffset) const {
  return SampleTexture(*readable, uv.x * scaleAndOffset.x + scaleAndOffset.z,
                       uv.y * scaleAndOffset.y + scaleAndOffset.w);
}

Vector3 BrushSettings::GetRandomOffset() const {
  Random& random = Random::Looks();
  return {random.Range(MinOffset.x, MaxOffset.x), random.Range(MinOffset.y, MaxOffset.y),
          random.Range(MinOffset.z, MaxOffset.z)};
}

Vector4 BrushSettings::GetScaleRotationParams(Vector2 uv) const {
  Random& random = Random::Looks();
  Vector4 params{random.Range(MinRotation.y, MaxRotation.y), random.Range(MinScale.y, MaxScale.y),
                 random.Range(MinScale.x, MaxScale.x), 0};
  if (!transformMask.readable) return params;
  if (transformMask.readable->pixels.empty()) {
    LogError("[grass] TransformMask贴图需要开启read/write (TransformMask has no pixels to read)");
    return params;
  }
  const Engine::Color mask = transformMask.Sample(uv, TransformMaskST);
  if (UseRotationY()) params.x = Mix(MinRotation.y, MaxRotation.y, mask.r);
  if (UseScaleY()) params.y = Mix(MinScale.y, MaxScale.y, mask.g);
  if (UseScaleXZ()) params.z = Mix(MinScale.x, MaxScale.x, mask.b);
  return params;
}

float BrushSettings::HueLerp(float h0, float maskr, float factor) {
  const float hue = h0 - 0.5f + maskr;
  return Mix(h0, hue > 1 ? hue - 1 : hue < 0 ? hue + 1 : hue, factor);
}

float BrushSettings::HSVLerp(float val, float a, float k) {
  const float low = val < 0.5f ? std::clamp(val - a / 2, 0.0f, 1.0f) : std::clamp(val + a / 2, 0.0f, 1.0f) - a;
  return Mix(low, low + a, k);
}

Color BrushSettings::GetBrushColor(Vector2 uv) const {
  if (!UseDynamicColor) return Color;
  if (!vibrationTex.readable || vibrationTex.readable->pixels.empty()) {
    LogError(vibrationTex.readable ? "[grass] 抖动笔刷图案Tex需要勾选read/write (VibrationTex has no pixels to read)"
                                   : "[grass] 需要指定抖动笔刷图案 (VibrationTex is not set)");
    return Color;
  }
  const float pattern = vibrationTex.Sample(uv, VibrationTexST).r;
  Hsv color(Color);
  if (ForeBackVibrationFactor > 0) {
    const Hsv back(BackColor);
    for (const auto part : {&Hsv::h, &Hsv::s, &Hsv::v})
      color.*part = Mix(color.*part, back.*part, (1 - pattern) * ForeBackVibrationFactor);
  }
  if (HVibrationFactor > 0) color.h = HueLerp(color.h, pattern, HVibrationFactor);
  if (SVibrationFactor > 0) color.s = HSVLerp(color.s, SVibrationFactor, pattern);
  if (VVibrationFactor > 0) color.v = HSVLerp(color.v, VVibrationFactor, pattern);
  return color.ToColor(Color.a);
}

void BrushSettings::Reset() {
  using B = BrushSettings;
  const B fresh;
  const auto take = [&](auto... field) { ((this->*field = fresh.*field), ...); };
  take(&B::Density, &B::MinRotation, &B::MaxRotation, &B::MinScale, &B::MaxScale, &B::TransformMaskFlag, &B::Color,
       &B::vibrationTex, &B::VibrationTexST, &B::ForeBackVibrationFactor, &B::HVibrationFactor, &B::SVibrationFactor,
       &B::VVibrationFactor, &B::BrushCenterSoftness, &B::BrushSoftness, &B::DeltaPositionY, &B::AllGrass,
       &B::GrassType, &B::KeepGap, &B::XGapRange, &B::YGapRange, &B::GapProbability, &B::CpuBillboard, &B::GpuBillboard,
       &B::SkipCull, &B::DrawWiredBounds, &B::CullMetric, &B::Lod1Metric, &B::HasHitInfo, &B::UseLightmapColor,
       &B::UseDynamicColor);
  Radius = 5;
}

SCRIPT_CLASS(BrushSettings, FIELD(showBrushes), FIELD(showBaseSettings), FIELD(showTransformSettings),
             FIELD(showColorSettings), FIELD(showLodSettings), FIELD(showOtherSettings), FIELD(BrushCursorColor),
             FIELD(BrushCursorBorderColor), FIELD(Radius), FIELD(Density), FIELD(MinRotation), FIELD(MaxRotation),
             FIELD(MinScale), FIELD(MaxScale), FIELD(MinOffset), FIELD(MaxOffset), PROPERTY(TransformMask),
             FIELD(TransformMaskST), FIELD(TransformMaskFlag), FIELD(Color), FIELD(BackColor), FIELD(LightmapColor),
             FIELD(LightmapTexelsPerUnit), FIELD(MaxLightmapSampleSteps), PROPERTY(VibrationTex), FIELD(VibrationTexST),
             FIELD(ForeBackVibrationFactor), FIELD(HVibrationFactor), FIELD(SVibrationFactor), FIELD(VVibrationFactor),
             FIELD(BrushCenterSoftness), FIELD(BrushSoftness), FIELD(DeltaPositionY), FIELD(AllGrass), FIELD(GrassType),
             FIELD(KeepGap), FIELD(XGapRange), FIELD(YGapRange), FIELD(GapProbability), FIELD(CpuBillboard),
             FIELD(GpuBillboard), FIELD(SkipCull), FIELD(DrawWiredBounds), FIELD(CullMetric), FIELD(CullCosAngle),
             FIELD(Lod1Metric), FIELD(CurrentHitInfo), FIELD(HasHitInfo), FIELD(UseLightmapColor),
             FIELD(UseDynamicColor))

}  // namespace Mordane

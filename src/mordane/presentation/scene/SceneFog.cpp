/*
 * Turns fog settings into global shader values, blends two fogs, and tests whether a point is
 * inside a fog volume. Lerp first replaces the values of layers that are off, then mixes the
 * numbers and sets the switches apart from them, because a switch cannot be half on. Apply reads
 * the finished fog and writes keywords, colors and packed vectors to the pipeline that all cameras
 * share.
 */
#include "mordane/presentation/scene/SceneFog.h"

#include "mordane/engine/render/RenderPipeline.h"

namespace Mordane {

using FogData = SceneEnvironmentVolumeFogData;
using HeightFogType = SceneEnvironmentHeightFogType;

// Made only once, since the fog is applied before every camera.
static const std::string FogKeyword = "_MORDANE_FOG", AbsHeightFogKeyword = "_MORDANE_ABS_HEIGHT_FOG",
                         RelFogParams = "mordane_relFogParams", RelHeightFogCenter = "mordane_relHeightFogCenter",
                         RelHeightFogParams1 = "mordane_relHeightFogParams1",
                         RelHeightFogParams2 = "mordane_relHeightFogParams2",
                         RelNearFogColor = "mordane_relNearFogColor", RelFarFogColor = "mordane_relFarFogColor",
                         AbsHeightFogColor = "mordane_absHeightFogColor",
                         AbsHeightFogParams = "mordane_absHeightFogParams";

static void ApplyRelativeFog(const FogData& fog, std::map<std::string, Vector4>& values) {
  const auto flag = [](bool isOn) { return isOn ? 1.0f : 0.0f; };
  // The shader values are floats, so the type of the height fog becomes two flags. At most one of
  // them is 1, and None leaves both at 0.
  values[RelFogParams] = {fog.relFogTuner, flag(fog.relHeightFogType == HeightFogType::Flat),
                          flag(fog.relHeightFogType == HeightFogType::Sphere), flag(fog.relDistanceFogEnabled)};
  values[RelHeightFogCenter] = Extended(fog.relHeightFogSphereCenter, 0);

  const float start = fog.relHeightFogStartDistance, end = fog.relHeightFogEndDistance;
  // An end that is not beyond the start would divide by zero or turn the ramp around, so a very
  // short range takes its place.
  const float range = end > start ? end - start : 0.01f;
  // The last two numbers are scale and offset of a ramp. A start of 10 and an end of 60 give 0.02
  // and -0.2: distance 10 yields 0, 35 yields 0.5 and 60 yields 1.
  values[RelHeightFogParams1] =
      fog.relHeightFogType == HeightFogType::None ? Vector4{} : Vector4{0, 10000, 1 / range, -start / range};
  values[RelHeightFogParams2] = {fog.scatteringDensity, fog.scatteringFalloff, fog.scatteringExponent,
                                 fog.relHeightFogMinOpacity};

  // The ramp is split over the fourth places of two colors, so their alpha is not passed on. Near
  // 100 and far 130 give -3.33 and 0.033, which together yield 0 at 100 and 1 at 130. A depth of
  // zero or less gives 0 for both.
  const float depth = fog.relDistanceFogFarDistance - fog.relDistanceFogNearDistance;
  const auto withRamp = [&](const Color& color, float part) {
    return Vector4{color.r, color.g, color.b, depth > 0 ? part / depth : 0};
  };
  values[RelNearFogColor] = withRamp(fog.relDistanceFogNearColor, -fog.relDistanceFogNearDistance);
  values[RelFarFogColor] = withRamp(fog.relFogColor, 1);
}

void FogData::Apply() const {
  RenderPipeline& pipeline = RenderPipeline::Get();
  Material& globals = pipeline.globals;
  pipeline.fog.isOn = relFogEnabled;
  globals.SetKeyword(FogKeyword, relFogEnabled);
  // Values are written only for a layer that is on. For one that is off, the old values stay and
  // the keyword alone tells the shaders.
  if (relFogEnabled) {
    pipeline.fog = {true, relFogColor, FogMode::Linear, 1, relFogNearDistance, relFogFarDistance};
    ApplyRelativeFog(*this, globals.vectors);
  }
  globals.SetKeyword(AbsHeightFogKeyword, absHeightFogEnabled);
  if (absHeightFogEnabled) {
    globals.colors[AbsHeightFogColor] = absHeightFogColor;
    // The third number is the length of the range, not its end: 20 to 50 is passed as 20 and 30.
    globals.vectors[AbsHeightFogParams] = {absHeightFogFactor, absHeightFogStartDistance,
                                           absHeightFogEndDistance - absHeightFogStartDistance, 0};
  }
}

// Returns the fog with neutral values for each layer that is off.
static FogData Neutralized(FogData fog) {
  if (!fog.relFogEnabled) fog.relFogTuner = 1;
  // Equal distances far out stand for no height fog, so a blend moves the range out there or in
  // from there.
  if (fog.relHeightFogType == HeightFogType::None) fog.relHeightFogStartDistance = fog.relHeightFogEndDistance = 1000;
  if (!fog.relDistanceFogEnabled) {
    fog.relDistanceFogNearColor = {0, 0, 0, 1};
    fog.relDistanceFogNearDistance = fog.relDistanceFogFarDistance = 0;
  }
  // The strength comes from the switch alone. Mixing off and on with a factor of 0.5 gives 0.5.
  fog.absHeightFogFactor = fog.absHeightFogEnabled ? 1 : 0;
  if (!fog.absHeightFogEnabled) {
    fog.absHeightFogColor = {0, 0, 0, 1};
    fog.absHeightFogStartDistance = fog.absHeightFogEndDistance = 0;
  }
  return fog;
}

void FogData::Lerp(FogData& outFog, const FogData& from, const FogData& to, float factor) {
  // Both fogs are copied before anything is written, so outFog may be the same object as either of
  // them.
  const FogData a = Neutralized(from), b = Neutralized(to);
  // Applies the same mix to each listed member. The factor is clamped, so no value goes past
  // either fog. The settings blendDuration and weight are not listed, and outFog keeps its own.
  const auto mix = [&](auto... field) {
    ((outFog.*field = Engine::Lerp(a.*field, b.*field, std::clamp(factor, 0.0f, 1.0f))), ...);
  };
  mix(&FogData::relFogColor, &FogData::relFogTuner, &FogData::relFogNearDistance, &FogData::relFogFarDistance,
      &FogData::relHeightFogStartDistance, &FogData::relHeightFogEndDistance, &FogData::relHeightFogSphereCenter,
      &FogData::scatteringDensity, &FogData::scatteringExponent, &FogData::relHeightFogMinOpacity,
      &FogData::relDistanceFogNearColor, &FogData::relDistanceFogNearDistance, &FogData::relDistanceFogFarDistance,
      &FogData::absHeightFogColor, &FogData::absHeightFogFactor, &FogData::absHeightFogStartDistance,
      &FogData::absHeightFogEndDistance);

  if (factor <= 0.0001f) return outFog.TakeSwitches(a);
  // At the full factor the switches of outFog stay as they were. UpdateVolumeFogTransition sets
  // them with TakeSwitches after its last step.
  if (factor >= 0.9999f) return;
  // A target without height fog keeps the type it comes from, or the height fog would vanish at
  // the first step instead of fading.
  if (b.relHeightFogType == HeightFogType::None) outFog.relHeightFogType = a.relHeightFogType;
  for (const auto isOn : {&FogData::relFogEnabled, &FogData::relDistanceFogEnabled, &FogData::absHeightFogEnabled})
    outFog.*isOn = a.*isOn || b.*isOn;
}

void FogData::TakeSwitches(const SceneEnvironmentFogData& other) {
  relFogEnabled = other.relFogEnabled;
  relHeightFogType = other.relHeightFogType;
  relDistanceFogEnabled = other.relDistanceFogEnabled;
  absHeightFogEnabled = other.absHeightFogEnabled;
}

bool SceneEnvironmentVolumeFog::InnerContainsPoint(const Vector3& worldPos) const {
  // In local coordinates the box lies along the axes around zero, however its object is turned or
  // placed.
  const Vector3 point = GetSceneObject().ToLocal(worldPos);
  if (volumeType == VolumeType::Sphere) return Length(point) < radius;
  // The lower side belongs to the box and the upper does not: a side of 4 holds -2 but not 2. Two
  // boxes that touch do not both hold a point on the shared face.
  const auto isInside = [](float place, float side) { return -side / 2 <= place && place < side / 2; };
  return isInside(point.x, size.x) && isInside(point.y, size.y) && isInside(point.z, size.z);
}

}  // namespace Mordane

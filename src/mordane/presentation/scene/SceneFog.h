#pragma once
#include "mordane/engine/objects/SceneObject.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

DESCRIBE_ENUM(SceneEnvironmentHeightFogType, int32_t, None = 0, Flat = 1, Sphere = 2)

// The fog of a scene, in three layers.
struct SceneEnvironmentFogData {
  // Fog by the distance from the camera, with a height fog and scattering of its own.
  bool relFogEnabled = false;
  Color relFogColor{0, 0, 0, 0};
  float relFogTuner = 0;
  float relFogNearDistance = 0, relFogFarDistance = 0;
  SceneEnvironmentHeightFogType relHeightFogType = SceneEnvironmentHeightFogType::None;
  float relHeightFogStartDistance = 0, relHeightFogEndDistance = 0;
  Vector3 relHeightFogSphereCenter;
  float relHeightFogMinOpacity = 0;
  float scatteringDensity = 0, scatteringFalloff = 1, scatteringExponent = 4;

  // Gives the fog above another color near the camera.
  bool relDistanceFogEnabled = false;
  Color relDistanceFogNearColor{0, 0, 0, 0};
  float relDistanceFogNearDistance = 100, relDistanceFogFarDistance = 130;

  // Fog by the height in the world.
  bool absHeightFogEnabled = false;
  Color absHeightFogColor{0, 0, 0, 0};
  float absHeightFogStartDistance = 0, absHeightFogEndDistance = 1;
};
DESCRIBE(SceneEnvironmentFogData, relFogEnabled, relFogColor, relFogTuner, relFogNearDistance, relFogFarDistance,
         relHeightFogType, relHeightFogStartDistance, relHeightFogEndDistance, relHeightFogSphereCenter,
         relHeightFogMinOpacity, scatteringDensity, scatteringFalloff, scatteringExponent, relDistanceFogEnabled,
         relDistanceFogNearColor, relDistanceFogNearDistance, relDistanceFogFarDistance, absHeightFogEnabled,
         absHeightFogColor, absHeightFogStartDistance, absHeightFogEndDistance)

// A fog to blend to. The fog that is shown is one, too.
struct SceneEnvironmentVolumeFogData : SceneEnvironmentFogData {
  void Apply() const;  // passes it to the engine and the shaders
  // Writes a mix of two fogs into `outFog`, which may be one of them. A layer that is off counts with neutral values.
  // On the way, every layer that is on in one of the two is on, and the type of the height fog stays.
  static void Lerp(SceneEnvironmentVolumeFogData& outFog, const SceneEnvironmentVolumeFogData& from,
                   const SceneEnvironmentVolumeFogData& to, float factor);
  void TakeSwitches(const SceneEnvironmentFogData& other);  // and the type of the height fog

  float blendDuration = 0.5f;  // scaled seconds
  float weight = 1;            // scales each step of the blend to this fog
  float absHeightFogFactor = 1;
};
DESCRIBE(SceneEnvironmentVolumeFogData, blendDuration, weight, absHeightFogFactor)

DESCRIBE_ENUM(VolumeType, int32_t, Cube = 0, Sphere = 1)

// A space with a fog of its own, below the environment's object. Sizes are in the coordinates of its object.
class SceneEnvironmentVolumeFog final : public Component {
 public:
  bool InnerContainsPoint(const Vector3& worldPos) const;

  SceneEnvironmentVolumeFogData fogData;
  VolumeType volumeType = VolumeType::Cube;
  float radius = 1;
  Vector3 size{1, 1, 1};
};
DESCRIBE(SceneEnvironmentVolumeFog, fogData, volumeType, radius, size)

}  // namespace Mordane

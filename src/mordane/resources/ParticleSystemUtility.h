#pragma once
#include "mordane/engine/objects/SceneObject.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Each function acts on all particle systems in the active objects of an effect, so `withChildren` makes no difference.
class ParticleSystemUtility {
 public:
  static void SetMaxParticleCount(SceneObject& effect, int num);
  static void SetSimulationSpeed(SceneObject& effect, float speed);
  // Shows the effect as it is after `time` seconds, and plays on.
  static void PlayWithTime(SceneObject& effect, float time);
  static void RePlay(SceneObject& effect, std::optional<bool> withChildren = {});
  static void Stop(SceneObject& effect, std::optional<bool> withChildren = {});
  static void Pause(SceneObject& effect);
  static void Resume(SceneObject& effect);  // only those that were paused

  // These change the scale that counts for each system. They stop after the first system that scales with the whole
  // effect.

  static void SetScale(SceneObject& effect, float x, float y, float z);    // multiplies the size of the particles
  static void ResetScale(SceneObject& effect, float x, float y, float z);  // sets the size of the particles
};
DESCRIBE_CLASS(ParticleSystemUtility)

}  // namespace Mordane

#pragma once
#include "Mordane.h"
#include "engine/objects/SceneObject.h"

namespace Mordane {

// Each acts on all particle systems of the active objects of an effect, so none is left for `withChildren` to reach.
class ParticleSystemUtility {
 public:
  static void SetMaxParticleCount(SceneObject& effect, int num);
  static void SetSimulationSpeed(SceneObject& effect, float speed);
  static void PlayWithTime(SceneObject& effect, float time);  // anew, as if it had run so long
  static void RePlay(SceneObject& effect, std::optional<bool> withChildren = {});
  static void Stop(SceneObject& effect, std::optional<bool> withChildren = {});
  static void Pause(SceneObject& effect);
  static void Resume(SceneObject& effect);  // those that are paused

  // Whichever scale counts for each system. The first one that scales with the whole effect is the last to be changed.
  static void SetScale(SceneObject& effect, float x, float y, float z);  // multiplies it
  static void ResetScale(SceneObject& effect, float x, float y, float z);
};
DESCRIBE_CLASS(ParticleSystemUtility)

}  // namespace Mordane

#pragma once
#include "mordane/engine/objects/Reusable.h"
#include "mordane/engine/objects/SceneObject.h"

namespace Mordane::Engine {

// Which scale sizes the particles: that of the whole tree, that of their own object, or that of the emitting shape.
DESCRIBE_ENUM(ParticleScalingMode, int32_t, Hierarchy = 0, Local = 1, Shape = 2)
DESCRIBE_ENUM(ParticleState, int32_t, Playing = 0, Paused = 1, Stopped = 2)

struct ParticleSettings {
  ParticleState state = ParticleState::Playing;
  float time = 0;
  int maxParticles = 1000;
  ParticleScalingMode scalingMode = ParticleScalingMode::Local;
  Vector3 shapeScale{1, 1, 1};
  float simulationSpeed = 1;
  Color startColor{1, 1, 1, 1};
  int particleCount = 0;
};

// Emits particles. Here it only stores its settings: no particle is simulated.
class ParticleSystem : public Component, public Reusable, public ParticleSettings {
 public:
  void Clear() { particleCount = 0; }
  // Starts again, and pauses at this time.
  void Simulate(float seconds) {
    Clear();
    time = seconds;
    state = ParticleState::Paused;
  }

  void StartAnew() override { authored.Restore(*this); }

 private:
  AuthoredFields<ParticleSettings> authored;
};
DESCRIBE(ParticleSystem, state,
         // Seconds since its start, as ParticleSystemUtility::PlayWithTime has set them.
         time, maxParticles, scalingMode, shapeScale, simulationSpeed, startColor,
         // Particles that exist now.
         particleCount)

}  // namespace Mordane::Engine

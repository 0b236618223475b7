#pragma once
#include "engine/SceneObject.h"

namespace engine {

// Emits particles. Only what others set and ask is stored: none of them flies.
class ParticleSystem : public Component {
 public:
  void Clear() { particleCount = 0; }

  float simulationSpeed = 1;
  Color startColor{1, 1, 1, 1};
  int particleCount = 0;  // live ones
};
DESCRIBE(ParticleSystem, simulationSpeed, startColor, particleCount)

}  // namespace engine

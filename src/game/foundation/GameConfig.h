#pragma once
#include "engine/Renderer.h"
#include "foundation/Singleton.h"

namespace Mordane {

// Each animation has an "action" value, under which the controllers of all models know it. The lists of a pair go
// together, element by element.
struct RoleAnimationConfig {
  std::vector<int> Animations;  // hashes of their names
  std::vector<int> AnimationValues;
  std::vector<int> AnimationTransitionStarts;  // the values between which the controllers have a transition
  std::vector<int> AnimationTransitionEnds;
};
DESCRIBE(RoleAnimationConfig, Animations, AnimationValues, AnimationTransitionStarts, AnimationTransitionEnds)

// What is set once for the whole game, by a component in one of its scenes.
class GameConfig : public Corvane::SingletonComponent<GameConfig> {
 public:
  RoleAnimationConfig CharacterAnimationConfig;
  std::vector<Ref<Material>> CharacterSpecialMaterials;  // ice, stone: by the number of the material type
};
DESCRIBE_CLASS(GameConfig)

}  // namespace Mordane

#include "mordane/characters/RoleAnimationTransition.h"

#include <set>

#include "mordane/engine/script/ScriptClass.h"
#include "mordane/foundation/GameConfig.h"

namespace Mordane {

static std::unordered_map<int, int> actionTransitionValues;
static std::set<std::pair<int, int>> actionTransitions;

void RoleAnimationTransition::Initialize() {
  const RoleAnimationConfig& config = GameConfig::GetInstance().CharacterAnimationConfig;
  actionTransitionValues.clear();
  actionTransitions.clear();
  for (size_t i = 0; i < std::min(config.Animations.size(), config.AnimationValues.size()); ++i)
    actionTransitionValues[config.Animations[i]] = config.AnimationValues[i];
  const auto& starts = config.AnimationTransitionStarts;
  const auto& ends = config.AnimationTransitionEnds;
  for (size_t i = 0; i < std::min(starts.size(), ends.size()); ++i) actionTransitions.emplace(starts[i], ends[i]);
}

int RoleAnimationTransition::GetTransitionValue(int actionNameHash) {
  const auto found = actionTransitionValues.find(actionNameHash);
  return found == actionTransitionValues.end() ? -1 : found->second;
}

bool RoleAnimationTransition::HasTransition(int from, int to) {
  return to != -1 && from != to && actionTransitions.contains({from, to});
}

SCRIPT_CLASS(RoleAnimationTransition, OPERATION(Initialize), OPERATION(GetTransitionValue), OPERATION(HasTransition))

}  // namespace Mordane

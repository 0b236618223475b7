#pragma once
#include "foundation/Singleton.h"

namespace Mordane {

class Character;

// Passes input from the scripts on to the fight.
class FightInputManager : public Corvane::Singleton<FightInputManager> {
 public:
  static void OnBubblePrisonClick(Character& entity);  // the player has clicked the bubble that holds this fighter
};
DESCRIBE_CLASS(FightInputManager)

}  // namespace Mordane

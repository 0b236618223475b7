#pragma once
#include "mordane/foundation/Singleton.h"

namespace Mordane {

class Fighter;

// Passes input from the scripts on to the fight.
class FightInputManager : public Corvane::Singleton<FightInputManager> {
 public:
  static void OnBubblePrisonClick(Fighter& fighter);  // the player has clicked the bubble that holds this fighter
};
DESCRIBE_CLASS(FightInputManager)

}  // namespace Mordane

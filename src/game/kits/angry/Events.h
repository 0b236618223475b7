#pragma once
#include "fight/battle/FightEvents.h"

// Events of the blessing of anger.
namespace Mordane {

// clang-format off
FIGHT_EVENT(BlessAngryBaseCorrect, int extraBallMaxCount = 0, extraBallTimeRatio = 0;)
FIGHT_EVENT(BlessAngryBaseCorrectRefresh)
FIGHT_EVENT_AS(BlessAngryBallCast, BlessAngryCritBallCast, int ballCount = 0;)
FIGHT_EVENT(BlessAngryCastBallSkill)
FIGHT_EVENT(BlessAngryTrackArrowCorrect, int extraComboCount = 0;)
FIGHT_EVENT_AS(BlessAngryThrowBombCorrect, BlessAngryTrackThrowBombCorrect, int extraComboCount = 0;)
// clang-format on

}  // namespace Mordane

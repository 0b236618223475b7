#pragma once
#include "fight/battle/FightEventArgs.h"

// Events of the blessing of anger.
namespace Mordane {

// clang-format off
KIT_EVENT(BlessAngryBaseCorrect, int extraBallMaxCount = 0, extraBallTimeRatio = 0;)
KIT_EVENT(BlessAngryBaseCorrectRefresh)
KIT_EVENT_AS(BlessAngryBallCast, BlessAngryCritBallCast, int ballCount = 0;)
KIT_EVENT(BlessAngryCastBallSkill)
KIT_EVENT(BlessAngryTrackArrowCorrect, int extraComboCount = 0;)
KIT_EVENT_AS(BlessAngryThrowBombCorrect, BlessAngryTrackThrowBombCorrect, int extraComboCount = 0;)
// clang-format on

}  // namespace Mordane

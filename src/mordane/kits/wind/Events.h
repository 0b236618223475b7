#pragma once
#include "mordane/fight/battle/FightEventArgs.h"

// Events of the blessing of wind.
namespace Mordane {

// clang-format off
FIGHT_EVENT(216, BlessWindWindBallCast, int ballCount = 0; bool isSuppleFull = false;)
// The last replacement that is not 0 wins.
FIGHT_EVENT(217, BlessWindBaseCorrect, int tornadoExtraMaxCount = 0, tornadoReplaceSkillID = 0;)
FIGHT_EVENT(218, BlessWindBaseCorrectRefresh)
FIGHT_EVENT(219, BlessWindTornadoCast, Vector3 castPosition, castForward, targetPosition; int targetGID = 0;
            bool isSuppleFullRandomPos = false;)
FIGHT_EVENT(220, BlessWindTornadoSkillEnd, int skillGID = 0;)
FIGHT_EVENT(221, BlessWindSkillTornadoCorrect, bool isOpenExtraEffects = false, isOpenTrack = false;
            float extraTrackSpeedRatio = 0; int extraTriggerIntervalRatio = 0, extraTimeRatio = 0;
            float extraRangeRatio = 0;)
FIGHT_EVENT(223, BlessWindBuffStrongWindArrowCorrect,
            bool isOpenImmediateCast = false, isOpenStack = false, isOpenStackImmediateCast = false;
            int extraStackMaxCount = 0, extraDropTimeRatio = 0;)
FIGHT_EVENT(224, BlessWindSkillStrongWindArrowDropFinish, Vector3 position;)
FIGHT_EVENT(225, BlessWindBuffWrapTornadoCorrect, int wrapTornadoReplaceExpID = 0, wrapTornadoReplaceSkillID = 0;
            float wrapTornadoRadiusExtraRatio = 0; int wrapTornadoTriggerIntervalExtraRatio = 0;)
// clang-format on

}  // namespace Mordane

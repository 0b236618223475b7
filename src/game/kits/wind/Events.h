#pragma once
#include "fight/battle/FightEventArgs.h"

// Events of the blessing of wind.
namespace Mordane {

// clang-format off
KIT_EVENT(BlessWindWindBallCast, int ballCount = 0; bool isSuppleFull = false;)
// The last replacement that is not 0 wins.
KIT_EVENT(BlessWindBaseCorrect, int tornadoExtraMaxCount = 0, tornadoReplaceSkillID = 0;)
KIT_EVENT(BlessWindBaseCorrectRefresh)
KIT_EVENT(BlessWindTornadoCast, Vector3 castPosition, castForward, targetPosition; int targetGID = 0;
            bool isSuppleFullRandomPos = false;)
KIT_EVENT(BlessWindTornadoSkillEnd, int skillGID = 0;)
KIT_EVENT(BlessWindSkillTornadoCorrect, bool isOpenExtraEffects = false, isOpenTrack = false;
            float extraTrackSpeedRatio = 0; int extraTriggerIntervalRatio = 0, extraTimeRatio = 0;
            float extraRangeRatio = 0;)
KIT_EVENT(BlessWindBuffStrongWindArrowCorrect,
            bool isOpenImmediateCast = false, isOpenStack = false, isOpenStackImmediateCast = false;
            int extraStackMaxCount = 0, extraDropTimeRatio = 0;)
KIT_EVENT(BlessWindSkillStrongWindArrowDropFinish, Vector3 position;)
KIT_EVENT(BlessWindBuffWrapTornadoCorrect, int wrapTornadoReplaceExpID = 0, wrapTornadoReplaceSkillID = 0;
            float wrapTornadoRadiusExtraRatio = 0; int wrapTornadoTriggerIntervalExtraRatio = 0;)
// clang-format on

}  // namespace Mordane

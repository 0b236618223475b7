#pragma once
#include "fight/battle/FightEvents.h"

// Events of the Dog: axe and rage.
namespace Mordane {

// clang-format off
FIGHT_EVENT(HeroDogRageAddRequest, int addRageValue = 0, addRageRatio = 0;)  // ratio of the maximum
FIGHT_EVENT(HeroDogRageCostRequest)
FIGHT_EVENT(HeroDogRageCost)
FIGHT_EVENT(HeroDogSkillAtkRatioByUseRageCorrect, int skillID = 0, extraAtkRatioByUseRage = 0;)
FIGHT_EVENT(HeroDogSkillCommonAttackCorrect, bool isOpenUseRage = false, isOpenAddRage = false;)
FIGHT_EVENT(HeroDogSkillCommonAttackLastCorrect, bool isOpenUseRage = false, isOpenAddRage = false;
            float extraRangeRatio = 0; int extraComboCount = 0;)
FIGHT_EVENT(HeroDogSkillCommonAttackCutCorrect, bool isOpenUseRageWhenRageFull = false, isOpenAddRage = false;)
FIGHT_EVENT(HeroDogSkillSpecialAttackCorrect, bool isOpenUseRage = false;)
FIGHT_EVENT(HeroDogSkillRushAttackCorrect, bool isOpenUseRage = false, isOpenAddRage = false;)
FIGHT_EVENT(HeroDogSkillWhirlwindRushCorrect, bool isOpenUseRage = false;)
FIGHT_EVENT(HeroDogSkillWhirlwindCutCorrect, int skillID = 0; bool isOpenUseRage = false, isOpenAddRage = false;
            float extraRangeRatio = 0; int extraComboCount = 0;)
FIGHT_EVENT(HeroDogSkillBeheadAxeCorrect, bool isOpenUseRage = false, isOpenAddRage = false;)
FIGHT_EVENT(HeroDogBulletSpecialAttackCorrect, bool isOpenReturnWhenEntityDead = false, isOpenSwing = false;
            float extraSpeedRatio = 0, extraTimeRatio = 0;)
FIGHT_EVENT(HeroDogBulletSpecialAttackReturn)
FIGHT_EVENT(HeroDogCatchAxe)
FIGHT_EVENT(HeroDogAxeFlyToEnd, Vector3 position, forward; int skillID = 0, skillBlessType = 0;)
FIGHT_EVENT(HeroDogAxeBeheadSuccess, Character& target;)
// clang-format on

}  // namespace Mordane

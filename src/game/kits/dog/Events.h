#pragma once
#include "fight/battle/FightEventArgs.h"

// Events of the Dog: axe and rage.
namespace Mordane {

// clang-format off
KIT_EVENT(HeroDogRageAddRequest, int addRageValue = 0, addRageRatio = 0;)  // ratio of the maximum
KIT_EVENT(HeroDogRageCostRequest)
KIT_EVENT(HeroDogRageCost)
KIT_EVENT(HeroDogSkillAtkRatioByUseRageCorrect, int skillID = 0, extraAtkRatioByUseRage = 0;)
KIT_EVENT(HeroDogSkillCommonAttackCorrect, bool isOpenUseRage = false, isOpenAddRage = false;)
KIT_EVENT(HeroDogSkillCommonAttackLastCorrect, bool isOpenUseRage = false, isOpenAddRage = false;
            float extraRangeRatio = 0; int extraComboCount = 0;)
KIT_EVENT(HeroDogSkillCommonAttackCutCorrect, bool isOpenUseRageWhenRageFull = false, isOpenAddRage = false;)
KIT_EVENT(HeroDogSkillSpecialAttackCorrect, bool isOpenUseRage = false;)
KIT_EVENT(HeroDogSkillRushAttackCorrect, bool isOpenUseRage = false, isOpenAddRage = false;)
KIT_EVENT(HeroDogSkillWhirlwindRushCorrect, bool isOpenUseRage = false;)
KIT_EVENT(HeroDogSkillWhirlwindCutCorrect, int skillID = 0; bool isOpenUseRage = false, isOpenAddRage = false;
            float extraRangeRatio = 0; int extraComboCount = 0;)
KIT_EVENT(HeroDogSkillBeheadAxeCorrect, bool isOpenUseRage = false, isOpenAddRage = false;)
KIT_EVENT(HeroDogBulletSpecialAttackCorrect, bool isOpenReturnWhenEntityDead = false, isOpenSwing = false;
            float extraSpeedRatio = 0, extraTimeRatio = 0;)
KIT_EVENT(HeroDogBulletSpecialAttackReturn)
KIT_EVENT(HeroDogCatchAxe)
KIT_EVENT(HeroDogAxeFlyToEnd, Vector3 position, forward; int skillID = 0, skillBlessType = 0;)
KIT_EVENT(HeroDogAxeBeheadSuccess, Fighter& target;)
// clang-format on

}  // namespace Mordane

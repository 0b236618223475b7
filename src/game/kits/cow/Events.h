#pragma once
#include "fight/battle/FightEventArgs.h"

// Events of the Cow: shield and tough shell.
namespace Mordane {

// clang-format off
KIT_EVENT(HeroCowShieldCost, int shieldCostValue = 0;)
KIT_EVENT(HeroCowToughShellCostNotify)
KIT_EVENT(HeroCowToughShellDamageFeedback, std::span<const DamageResult> damageResults;)
KIT_EVENT(HeroCowSpecialAttackChargeStateCorrect, bool isReboundEnemyBullet = false; int extraChargeSpeedRatio = 0;)
KIT_EVENT(HeroCowSkillWarStompCorrect, float extraRangeRatio = 0; int extraComboCount = 0;)
KIT_EVENT(HeroCowSkillFlyShieldCorrect, int extraComboCount = 0;)
KIT_EVENT(HeroCowSkillRushAttackChargeStateEnter)
KIT_EVENT(HeroCowSkillRushAttackChargeStateLeave)
KIT_EVENT(HeroCowSkillSpecialAttackChargeStateEnter)
KIT_EVENT(HeroCowSkillSpecialAttackChargeStateLeave)
KIT_EVENT(HeroCowSkillSpecialAttackRushStateEnter)
KIT_EVENT(HeroCowSkillSpecialAttackRushStateLeave)
KIT_EVENT(HeroCowBulletFlyShieldCorrect, float extraSpeedRatio = 0; int extraTimeRatio = 0; bool isOpenWheel = false;)
KIT_EVENT(HeroCowBulletFlyShieldReturn)
KIT_EVENT(HeroCowBulletFlyShieldFlyStart)
KIT_EVENT(HeroCowBulletFlyShieldFlyStop)
// clang-format on

}  // namespace Mordane

#pragma once
#include "fight/battle/FightEvents.h"

// Events of the Cow: shield and tough shell.
namespace Mordane {

// clang-format off
FIGHT_EVENT(HeroCowShieldCost, int shieldCostValue = 0;)
FIGHT_EVENT(HeroCowToughShellCostNotify)
FIGHT_EVENT(HeroCowToughShellDamageFeedback, std::span<const DamageResult> damageResults;)
FIGHT_EVENT(HeroCowSpecialAttackChargeStateCorrect, bool isReboundEnemyBullet = false; int extraChargeSpeedRatio = 0;)
FIGHT_EVENT(HeroCowSkillWarStompCorrect, float extraRangeRatio = 0; int extraComboCount = 0;)
FIGHT_EVENT(HeroCowSkillFlyShieldCorrect, int extraComboCount = 0;)
FIGHT_EVENT(HeroCowSkillRushAttackChargeStateEnter)
FIGHT_EVENT(HeroCowSkillRushAttackChargeStateLeave)
FIGHT_EVENT(HeroCowSkillSpecialAttackChargeStateEnter)
FIGHT_EVENT(HeroCowSkillSpecialAttackChargeStateLeave)
FIGHT_EVENT(HeroCowSkillSpecialAttackRushStateEnter)
FIGHT_EVENT(HeroCowSkillSpecialAttackRushStateLeave)
FIGHT_EVENT(HeroCowBulletFlyShieldCorrect, float extraSpeedRatio = 0; int extraTimeRatio = 0; bool isOpenWheel = false;)
FIGHT_EVENT(HeroCowBulletFlyShieldReturn)
FIGHT_EVENT(HeroCowBulletFlyShieldFlyStart)
FIGHT_EVENT(HeroCowBulletFlyShieldFlyStop)
// clang-format on

}  // namespace Mordane

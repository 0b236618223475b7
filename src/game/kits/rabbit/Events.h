#pragma once
#include "fight/battle/FightEvents.h"

// Events of the Rabbit: sweets and bombs.
namespace Mordane {

// clang-format off
FIGHT_EVENT(HeroRabbitSkillCommonAttackCorrect, bool isOpenSweetTopLimit = false; int extraComboCount = 0;)
FIGHT_EVENT(HeroRabbitSkillSpecialAttackCorrect, float extraRangeRatio = 0;
            bool isOpenExtraEffects = false, isCloseSkillOriginAttrs = false; AttrDeltas skillExtraAttrs;)
FIGHT_EVENT(HeroRabbitSkillRushAttackCorrect, int extraComboCount = 0;)
FIGHT_EVENT(HeroRabbitSkillRushCorrect, int extraSweetValue = 0;)
FIGHT_EVENT(HeroRabbitSweetResetStart)
FIGHT_EVENT(HeroRabbitSweetValueLockCheck, bool isNeedLock = false;)  // true keeps the value from falling
FIGHT_EVENT(HeroRabbitSweetValueLock, bool isLock = false;)
FIGHT_EVENT(HeroRabbitBounceBulletCorrect, int extraBounceCount = 0;)
FIGHT_EVENT(HeroRabbitSweetBombCorrect, int extraComboCount = 0;)
FIGHT_EVENT(HeroRabbitBulletSweetBombCorrect, float extraRangeRatio = 0; int extraTimeRatio = 0;)
FIGHT_EVENT(HeroRabbitSkillStarKillerCorrect, bool isOpenSweetTopLimit = false;
            int extraComboCount = 0, extraBulletCount = 0;)
FIGHT_EVENT(HeroRabbitBulletStarKillerCorrect, bool isOpenBounce = false; int extraBounceCount = 0;)
FIGHT_EVENT(HeroRabbitSugarSprayCorrect, bool isCloseSkillOriginAttrs = false; AttrDeltas skillExtraAttrs;)
// clang-format on

}  // namespace Mordane

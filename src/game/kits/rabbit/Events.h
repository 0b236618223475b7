#pragma once
#include "fight/battle/FightEventArgs.h"

// Events of the Rabbit: sweets and bombs.
namespace Mordane {

// clang-format off
KIT_EVENT(HeroRabbitSkillCommonAttackCorrect, bool isOpenSweetTopLimit = false; int extraComboCount = 0;)
KIT_EVENT(HeroRabbitSkillSpecialAttackCorrect, float extraRangeRatio = 0;
            bool isOpenExtraEffects = false, isCloseSkillOriginAttrs = false; AttrDeltas skillExtraAttrs;)
KIT_EVENT(HeroRabbitSkillRushAttackCorrect, int extraComboCount = 0;)
KIT_EVENT(HeroRabbitSkillRushCorrect, int extraSweetValue = 0;)
KIT_EVENT(HeroRabbitSweetResetStart)
KIT_EVENT(HeroRabbitSweetValueLockCheck, bool isNeedLock = false;)  // true keeps the value from falling
KIT_EVENT(HeroRabbitSweetValueLock, bool isLock = false;)
KIT_EVENT(HeroRabbitBounceBulletCorrect, int extraBounceCount = 0;)
KIT_EVENT(HeroRabbitSweetBombCorrect, int extraComboCount = 0;)
KIT_EVENT(HeroRabbitBulletSweetBombCorrect, float extraRangeRatio = 0; int extraTimeRatio = 0;)
KIT_EVENT(HeroRabbitSkillStarKillerCorrect, bool isOpenSweetTopLimit = false;
            int extraComboCount = 0, extraBulletCount = 0;)
KIT_EVENT(HeroRabbitBulletStarKillerCorrect, bool isOpenBounce = false; int extraBounceCount = 0;)
KIT_EVENT(HeroRabbitSugarSprayCorrect, bool isCloseSkillOriginAttrs = false; AttrDeltas skillExtraAttrs;)
// clang-format on

}  // namespace Mordane

#pragma once
#include "mordane/fight/battle/FightEventArgs.h"

// Events of the Rabbit: sweets and bombs.
namespace Mordane {

// clang-format off
FIGHT_EVENT(105, HeroRabbitSkillCommonAttackCorrect, bool isOpenSweetTopLimit = false; int extraComboCount = 0;)
FIGHT_EVENT(106, HeroRabbitSkillSpecialAttackCorrect, float extraRangeRatio = 0;
            bool isOpenExtraEffects = false, isCloseSkillOriginAttrs = false; AttrDeltas skillExtraAttrs;)
FIGHT_EVENT(107, HeroRabbitSkillRushAttackCorrect, int extraComboCount = 0;)
FIGHT_EVENT(108, HeroRabbitSkillRushCorrect, int extraSweetValue = 0;)
FIGHT_EVENT(109, HeroRabbitSweetResetStart)
FIGHT_EVENT(110, HeroRabbitSweetValueLockCheck, bool isNeedLock = false;)  // true keeps the value from falling
FIGHT_EVENT(111, HeroRabbitSweetValueLock, bool isLock = false;)
FIGHT_EVENT(114, HeroRabbitBounceBulletCorrect, int extraBounceCount = 0;)
FIGHT_EVENT(115, HeroRabbitSweetBombCorrect, int extraComboCount = 0;)
FIGHT_EVENT(116, HeroRabbitBulletSweetBombCorrect, float extraRangeRatio = 0; int extraTimeRatio = 0;)
FIGHT_EVENT(117, HeroRabbitSkillStarKillerCorrect, bool isOpenSweetTopLimit = false;
            int extraComboCount = 0, extraBulletCount = 0;)
FIGHT_EVENT(118, HeroRabbitBulletStarKillerCorrect, bool isOpenBounce = false; int extraBounceCount = 0;)
FIGHT_EVENT(119, HeroRabbitSugarSprayCorrect, bool isCloseSkillOriginAttrs = false; AttrDeltas skillExtraAttrs;)
// clang-format on

}  // namespace Mordane

#pragma once
#include "mordane/fight/battle/FightEventArgs.h"

// Events of the Tiger: boxing, injury and paralysis.
namespace Mordane {

// clang-format off
FIGHT_EVENT(151, HeroTigerBeInjuredValueCorrect,
            int skillID = 0, skillBlessType = 0, extraBeInjuredValue = 0, extraBeInjuredRatio = 0;)
FIGHT_EVENT(152, HeroTigerBeInjuredAdd, int beInjuredValue = 0; bool isAddToTopLimit = false;)  // on the hit target
FIGHT_EVENT(153, HeroTigerBeInjuredStateCorrect, int extraDownDelayTime = 0;)  // on the buff's caster
FIGHT_EVENT(154, HeroTigerParalysisStateEnterTarget, Fighter& target;)  // on the buff's caster or its leader
FIGHT_EVENT(155, HeroTigerParalysisStateLeaveTarget, Fighter& target;)  // likewise
FIGHT_EVENT(156, HeroTigerBoxingCorrect, float extraRangeRatio = 0; int extraPhantomBoxingCount = 0;)
FIGHT_EVENT(157, HeroTigerWhirlwindBoxingCorrect, float extraRangeRatio = 0; int extraPhantomHitCount = 0;)
FIGHT_EVENT(158, HeroTigerKickDownCorrect, float extraRangeRatio = 0; int extraPhantomHitCount = 0;)
FIGHT_EVENT(159, HeroTigerPhantomHitCorrect, bool isOpenBeInjured = false; int extraHitCount = 0;
            float extraRangeRatio = 0;)
FIGHT_EVENT(160, HeroTigerParalysisStateCorrect,
            int extraTimeRatio = 0, extraStackMaxCount = 0;)  // on the buff's caster
FIGHT_EVENT(161, HeroTigerPhantomBoxingCorrect, bool isOpenBeInjured = false; int extraHitCount = 0;
            float extraRangeRatio = 0;)
FIGHT_EVENT(162, HeroTigerPhantomWhirlwindBoxingCorrect, bool isOpenBeInjured = false; int extraHitCount = 0;
            float extraRangeRatio = 0;)
// clang-format on

}  // namespace Mordane

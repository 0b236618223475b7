#pragma once
#include "fight/battle/FightEventArgs.h"

// Events of the Tiger: boxing, injury and paralysis.
namespace Mordane {

// clang-format off
KIT_EVENT(HeroTigerBeInjuredValueCorrect,
            int skillID = 0, skillBlessType = 0, extraBeInjuredValue = 0, extraBeInjuredRatio = 0;)
KIT_EVENT(HeroTigerBeInjuredAdd, int beInjuredValue = 0; bool isAddToTopLimit = false;)  // on the hit target
KIT_EVENT(HeroTigerBeInjuredStateCorrect, int extraDownDelayTime = 0;)  // on the buff's caster
KIT_EVENT(HeroTigerParalysisStateEnterTarget, Fighter& target;)  // on the buff's caster or its leader
KIT_EVENT(HeroTigerParalysisStateLeaveTarget, Fighter& target;)  // likewise
KIT_EVENT(HeroTigerBoxingCorrect, float extraRangeRatio = 0; int extraPhantomBoxingCount = 0;)
KIT_EVENT(HeroTigerWhirlwindBoxingCorrect, float extraRangeRatio = 0; int extraPhantomHitCount = 0;)
KIT_EVENT(HeroTigerKickDownCorrect, float extraRangeRatio = 0; int extraPhantomHitCount = 0;)
KIT_EVENT(HeroTigerPhantomHitCorrect, bool isOpenBeInjured = false; int extraHitCount = 0; float extraRangeRatio = 0;)
KIT_EVENT(HeroTigerParalysisStateCorrect, int extraTimeRatio = 0, extraStackMaxCount = 0;)  // on the buff's caster
KIT_EVENT(HeroTigerPhantomBoxingCorrect, bool isOpenBeInjured = false; int extraHitCount = 0;
            float extraRangeRatio = 0;)
KIT_EVENT(HeroTigerPhantomWhirlwindBoxingCorrect, bool isOpenBeInjured = false; int extraHitCount = 0;
            float extraRangeRatio = 0;)
// clang-format on

}  // namespace Mordane

#pragma once
#include "fight/battle/FightEvents.h"

// Events of the Wolf: energy, dimension slash, bullet moment.
namespace Mordane {

// clang-format off
FIGHT_EVENT(HeroWolfBaseCorrect, int bulletMomentMaxEnergy = 0, bulletMomentExtraTime = 0;)
FIGHT_EVENT(HeroWolfBaseCorrectRefresh)
FIGHT_EVENT(HeroWolfEnergyModify, int addEnergy = 0;)
FIGHT_EVENT(HeroWolfDimensionSlashCorrect, bool isUseSpecial = false;)  // on the buff's caster
FIGHT_EVENT(HeroWolfDimensionSlashBoom)  // on the damaged target
FIGHT_EVENT(HeroWolfBulletMoment)
FIGHT_EVENT(HeroWolfBulletMomentEnterSelf)
FIGHT_EVENT(HeroWolfBulletMomentLeaveSelf)
FIGHT_EVENT(HeroWolfSkillSpecialAttackStabCorrect, int extraComboCount = 0;)
FIGHT_EVENT(HeroWolfDimensionSlashStateEnterTarget, Character& target;)  // on the buff's caster
FIGHT_EVENT(HeroWolfDimensionSlashStateLeaveSelf)
FIGHT_EVENT(HeroWolfRushCollideTargetsRequest, std::vector<int> collideTargetGIDs;)  // answer: whom the last rush hit
// clang-format on

}  // namespace Mordane

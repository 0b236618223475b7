#pragma once
#include "mordane/fight/battle/FightEventArgs.h"

// Events of the Wolf: energy, dimension slash, bullet moment.
namespace Mordane {

// clang-format off
FIGHT_EVENT(120, HeroWolfBaseCorrect, int bulletMomentMaxEnergy = 0, bulletMomentExtraTime = 0;)
FIGHT_EVENT(121, HeroWolfBaseCorrectRefresh)
FIGHT_EVENT(122, HeroWolfEnergyModify, int addEnergy = 0;)
FIGHT_EVENT(125, HeroWolfDimensionSlashCorrect, bool isUseSpecial = false;)  // on the buff's caster
FIGHT_EVENT(126, HeroWolfDimensionSlashBoom)  // on the damaged target
FIGHT_EVENT(127, HeroWolfBulletMoment)
FIGHT_EVENT(128, HeroWolfBulletMomentEnterSelf)
FIGHT_EVENT(129, HeroWolfBulletMomentLeaveSelf)
FIGHT_EVENT(130, HeroWolfSkillSpecialAttackStabCorrect, int extraComboCount = 0;)
FIGHT_EVENT(131, HeroWolfDimensionSlashStateEnterTarget, Fighter& target;)  // on the buff's caster
FIGHT_EVENT(132, HeroWolfDimensionSlashStateLeaveSelf)
FIGHT_EVENT(133, HeroWolfRushCollideTargetsRequest,
            std::vector<int> collideTargetGIDs;)  // answer: whom the last rush hit
// clang-format on

}  // namespace Mordane

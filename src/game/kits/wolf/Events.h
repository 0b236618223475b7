#pragma once
#include "fight/battle/FightEventArgs.h"

// Events of the Wolf: energy, dimension slash, bullet moment.
namespace Mordane {

// clang-format off
KIT_EVENT(HeroWolfBaseCorrect, int bulletMomentMaxEnergy = 0, bulletMomentExtraTime = 0;)
KIT_EVENT(HeroWolfBaseCorrectRefresh)
KIT_EVENT(HeroWolfEnergyModify, int addEnergy = 0;)
KIT_EVENT(HeroWolfDimensionSlashCorrect, bool isUseSpecial = false;)  // on the buff's caster
KIT_EVENT(HeroWolfDimensionSlashBoom)  // on the damaged target
KIT_EVENT(HeroWolfBulletMoment)
KIT_EVENT(HeroWolfBulletMomentEnterSelf)
KIT_EVENT(HeroWolfBulletMomentLeaveSelf)
KIT_EVENT(HeroWolfSkillSpecialAttackStabCorrect, int extraComboCount = 0;)
KIT_EVENT(HeroWolfDimensionSlashStateEnterTarget, Fighter& target;)  // on the buff's caster
KIT_EVENT(HeroWolfDimensionSlashStateLeaveSelf)
KIT_EVENT(HeroWolfRushCollideTargetsRequest, std::vector<int> collideTargetGIDs;)  // answer: whom the last rush hit
// clang-format on

}  // namespace Mordane

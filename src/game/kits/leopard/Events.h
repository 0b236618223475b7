#pragma once
#include "fight/battle/FightEvents.h"

// Events of the Leopard: bow and arrows.
namespace Mordane {

// clang-format off
FIGHT_EVENT(HeroLeopardBaseCorrect, int arrowExtraMaxCount = 0;
            bool isOpenArrowDropDepend = false, isOpenArrowDependBoom = false;)
FIGHT_EVENT(HeroLeopardBaseCorrectRefresh)
// The arrow flies only if a handler sets isSuccess.
FIGHT_EVENT(HeroLeopardArrowCreateRequest, int bulletGID = 0; bool isRecycle = false, isSuccess = false;)
FIGHT_EVENT(HeroLeopardArrowDestroyNotify, int bulletGID = 0;)
FIGHT_EVENT(HeroLeopardArrowDropRequest, int bulletGID = 0; Vector3 bulletPosition, bulletForward;)
FIGHT_EVENT(HeroLeopardArrowDependOrDropRequest, int bulletGID = 0; Vector3 bulletPosition, bulletForward;
            Character& target;)  // the arrow sticks in the target, or drops where nothing can stick
FIGHT_EVENT(HeroLeopardArrowDependStopNotifyTarget, Character& target;)  // on the buff's caster
FIGHT_EVENT(HeroLeopardArrowKebabCollide, Vector3 position, forward; Character& target; int collideIndex = 0;
            const DamageResult& damageResult;)
FIGHT_EVENT(HeroLeopardArrowRecycleFinish)
FIGHT_EVENT(HeroLeopardArrowDependTarget, Character& target; bool isDropDepend = false;)
FIGHT_EVENT(HeroLeopardArrowDependCountChangeTarget, Character& target; int oldCount = 0, newCount = 0;)
FIGHT_EVENT(HeroLeopardArrowKebabCorrect, bool isOpenReflect = false;)
FIGHT_EVENT(HeroLeopardArrowKebabCrossDamageCorrect, int crossIndex = 0, extraCrossDamageRatio = 0;)
FIGHT_EVENT(HeroLeopardArrowMarkRemove)  // on the damaged target
FIGHT_EVENT(HeroLeopardArrowSpecialCorrect,
            bool isOpenCross = false, isOpenReflect = false, isOpenSearchTarget = false;
            bool isOpenBulletMarkKeep = false;)
FIGHT_EVENT(HeroLeopardArrowKebabFlyEnd, Vector3 bulletPosition; int collideCount = 0;)
FIGHT_EVENT(HeroLeopardArrowDependBeRecycledTarget, Character& target; int dependCount = 0;)
// `casterSnapshot` is the shot's own copy.
FIGHT_EVENT(HeroLeopardSkillCommonAttackChargeCastStateCorrect, int chargeTime = 0; RoleSnapshot& casterSnapshot;)
FIGHT_EVENT(HeroLeopardArrowRecycleCollide, int collideCount = 0;)
// Never raised.
FIGHT_EVENT(HeroLeopardSpecialWeaponDepend, int bulletGID = 0; Character& target; bool isStayDepend = false;)
FIGHT_EVENT(HeroLeopardSpecialWeaponDependRemove, int bulletGID = 0; Character& target;)  // never raised
FIGHT_EVENT(HeroLeopardSpecialWeaponReFly, int bulletGID = 0; Vector3 position, forward; int ignoreTargetGID = 0;)
FIGHT_EVENT(HeroLeopardSpecialWeaponReturn, bool isAll = false; std::vector<int> bulletGIDs;)
FIGHT_EVENT(HeroLeopardSpecialWeaponRecycle, bool isAll = false; Character* target = nullptr;)  // null for all targets
FIGHT_EVENT(HeroLeopardBulletBoom, Character& target;)
FIGHT_EVENT(HeroLeopardSpecialWeaponDependCountChange, Character& target; int oldCount = 0, newCount = 0;)
FIGHT_EVENT(HeroLeopardBulletKebabFlyEnd, Vector3 bulletPosition; std::vector<int> targetGIDs;)  // never raised
FIGHT_EVENT(HeroLeopardBulletCorrect, bool isOpenSearchTarget = false, isOpenCross = false, isOpenStayDepend = false;
            bool isOpenReturnDamage = false;)  // never raised
FIGHT_EVENT(HeroLeopardBulletTargetDependBeRecycled, Character& target; int dependCount = 0;)
FIGHT_EVENT(HeroLeopardBulletSpecialAttackCorrect,
            bool isOpenReflect = false, isOpenSearchTarget = false, isOpenBulletMarkKeep = false;
            float extraTimeRatio = 0;)  // never raised
FIGHT_EVENT(HeroLeopardBulletCommonAttackKebabCorrect, bool isOpenReflect = false;)  // never raised
FIGHT_EVENT(HeroLeopardSkillCommonAttackCorrect, int extraComboCount = 0;)
FIGHT_EVENT(HeroLeopardSkillSpecialAttackCorrect, int extraBulletCount = 0, extraComboCount = 0;)
FIGHT_EVENT(HeroLeopardSkillCommonAttackChargeCorrect, int chargeRatio = 0, chargePerfectRatio = 0;)
FIGHT_EVENT(HeroLeopardBulletMarkRemove)  // never raised
FIGHT_EVENT(HeroLeopardBulletKebabCrossDamageCorrect, int crossIndex = 0, extraCrossDamageRatio = 0;)  // never raised
// Never raised.
FIGHT_EVENT(HeroLeopardBulletSpecialAttackCrossDamageCorrect, int crossIndex = 0, extraCrossDamageRatio = 0;)
FIGHT_EVENT(HeroLeopardChargeArrowChargeStateCorrect, int extraInitArrowCount = 0, extraChargeSpeedRatio = 0;
            bool isInitFullArrow = false;)
// clang-format on

}  // namespace Mordane

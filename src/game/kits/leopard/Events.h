#pragma once
#include "fight/battle/FightEventArgs.h"

// Events of the Leopard: bow and arrows.
namespace Mordane {

// clang-format off
KIT_EVENT(HeroLeopardBaseCorrect, int arrowExtraMaxCount = 0;
            bool isOpenArrowDropDepend = false, isOpenArrowDependBoom = false;)
KIT_EVENT(HeroLeopardBaseCorrectRefresh)
// The arrow flies only if a handler sets isSuccess.
KIT_EVENT(HeroLeopardArrowCreateRequest, int bulletGID = 0; bool isRecycle = false, isSuccess = false;)
KIT_EVENT(HeroLeopardArrowDestroyNotify, int bulletGID = 0;)
KIT_EVENT(HeroLeopardArrowDropRequest, int bulletGID = 0; Vector3 bulletPosition, bulletForward;)
KIT_EVENT(HeroLeopardArrowDependOrDropRequest, int bulletGID = 0; Vector3 bulletPosition, bulletForward;
            Fighter& target;)  // the arrow sticks in the target, or drops where nothing can stick
KIT_EVENT(HeroLeopardArrowDependStopNotifyTarget, Fighter& target;)  // on the buff's caster
KIT_EVENT(HeroLeopardArrowKebabCollide, Vector3 position, forward; Fighter& target; int collideIndex = 0;
            const DamageResult& damageResult;)
KIT_EVENT(HeroLeopardArrowRecycleFinish)
KIT_EVENT(HeroLeopardArrowDependTarget, Fighter& target; bool isDropDepend = false;)
KIT_EVENT(HeroLeopardArrowDependCountChangeTarget, Fighter& target; int oldCount = 0, newCount = 0;)
KIT_EVENT(HeroLeopardArrowKebabCorrect, bool isOpenReflect = false;)
KIT_EVENT(HeroLeopardArrowKebabCrossDamageCorrect, int crossIndex = 0, extraCrossDamageRatio = 0;)
KIT_EVENT(HeroLeopardArrowMarkRemove)  // on the damaged target
KIT_EVENT(HeroLeopardArrowSpecialCorrect,
            bool isOpenCross = false, isOpenReflect = false, isOpenSearchTarget = false;
            bool isOpenBulletMarkKeep = false;)
KIT_EVENT(HeroLeopardArrowKebabFlyEnd, Vector3 bulletPosition; int collideCount = 0;)
KIT_EVENT(HeroLeopardArrowDependBeRecycledTarget, Fighter& target; int dependCount = 0;)
// `casterSnapshot` is the shot's own copy.
KIT_EVENT(HeroLeopardSkillCommonAttackChargeCastStateCorrect, int chargeTime = 0; RoleSnapshot& casterSnapshot;)
KIT_EVENT(HeroLeopardArrowRecycleCollide, int collideCount = 0;)
// Never raised.
KIT_EVENT(HeroLeopardSpecialWeaponDepend, int bulletGID = 0; Fighter& target; bool isStayDepend = false;)
KIT_EVENT(HeroLeopardSpecialWeaponDependRemove, int bulletGID = 0; Fighter& target;)  // never raised
KIT_EVENT(HeroLeopardSpecialWeaponReFly, int bulletGID = 0; Vector3 position, forward; int ignoreTargetGID = 0;)
KIT_EVENT(HeroLeopardSpecialWeaponReturn, bool isAll = false; std::vector<int> bulletGIDs;)
KIT_EVENT(HeroLeopardSpecialWeaponRecycle, bool isAll = false; Fighter* target = nullptr;)  // null for all targets
KIT_EVENT(HeroLeopardBulletBoom, Fighter& target;)
KIT_EVENT(HeroLeopardSpecialWeaponDependCountChange, Fighter& target; int oldCount = 0, newCount = 0;)
KIT_EVENT(HeroLeopardBulletKebabFlyEnd, Vector3 bulletPosition; std::vector<int> targetGIDs;)  // never raised
KIT_EVENT(HeroLeopardBulletCorrect, bool isOpenSearchTarget = false, isOpenCross = false, isOpenStayDepend = false;
            bool isOpenReturnDamage = false;)  // never raised
KIT_EVENT(HeroLeopardBulletTargetDependBeRecycled, Fighter& target; int dependCount = 0;)
KIT_EVENT(HeroLeopardBulletSpecialAttackCorrect,
            bool isOpenReflect = false, isOpenSearchTarget = false, isOpenBulletMarkKeep = false;
            float extraTimeRatio = 0;)  // never raised
KIT_EVENT(HeroLeopardBulletCommonAttackKebabCorrect, bool isOpenReflect = false;)  // never raised
KIT_EVENT(HeroLeopardSkillCommonAttackCorrect, int extraComboCount = 0;)
KIT_EVENT(HeroLeopardSkillSpecialAttackCorrect, int extraBulletCount = 0, extraComboCount = 0;)
KIT_EVENT(HeroLeopardSkillCommonAttackChargeCorrect, int chargeRatio = 0, chargePerfectRatio = 0;)
KIT_EVENT(HeroLeopardBulletMarkRemove)  // never raised
KIT_EVENT(HeroLeopardBulletKebabCrossDamageCorrect, int crossIndex = 0, extraCrossDamageRatio = 0;)  // never raised
// Never raised.
KIT_EVENT(HeroLeopardBulletSpecialAttackCrossDamageCorrect, int crossIndex = 0, extraCrossDamageRatio = 0;)
KIT_EVENT(HeroLeopardChargeArrowChargeStateCorrect, int extraInitArrowCount = 0, extraChargeSpeedRatio = 0;
            bool isInitFullArrow = false;)
// clang-format on

}  // namespace Mordane

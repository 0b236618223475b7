#pragma once
#include "mordane/fight/records/Damage.h"

// Small queries and actions that skills, buffs, shots and effects share.
namespace Mordane {

struct BuffData;

namespace FightUtility {

inline bool TestUnitTypes(int64_t unitTypes, int64_t unitType) { return (unitTypes & unitType) != 0; }
bool IsSkillContinuousCountType(int skillType);  // true for attacks: common, special and rush attacks
bool IsBackstabDamage(const Vector3& damagePosition, const Fighter& fighter);  // true from behind and from the side

// Ends what the fighter casts now, and has its AI cast this skill: at the target, or at the position if targetGID is 0.
void EnterSkillState(Fighter& fighter, int skillID, const Vector3& targetPosition, int targetGID);
void OnSkillStart(Fighter& fighter, int skillID);
void OnSkillStop(Fighter& fighter, int skillID);
void OnDead(Fighter& fighter);
void SetMoveSpeed(Fighter& fighter, int speed);
void EnableMove(Fighter& fighter, bool isEnable);
void EnableAI(Fighter& fighter, bool isEnable);
// While its weapon flies, a fighter shows none and can make no common or special attack.
void BulletWeaponFlyStart(Fighter& fighter);
void BulletWeaponFlyEnd(Fighter& fighter, bool isShowWeapon);
void NotifyBurnCountDoubled(Fighter& fighter, const BuffData& buff);

// Calls into the fighter's own script.
void UpdateHeroFillBulletCD(Fighter& fighter, int leftTime, int totalTime);
void SetHeroNextAttackIsLastSkill(Fighter& fighter);
void ResetHeroSkillGroupCD(Fighter& fighter, int skillType);
void OnHeroUndyingRageTrigger(Fighter& fighter);
void OnEntityDropRewardItem(int entityGID, int rewardID, int count);

void PlayHit(const DamageResult& damageResult, int casterCharacterID, bool isEnterHit);
void ShowDamageTips(const DamageResult& damageResult, const Vector3& damagePosition, int casterGID, int skillBlessType);
void ShowDamageTips(Fighter& fighter, int value, int skillBlessType);  // a negative value marks a heal

void SetGlobalTimeScale(float timeScale);
void ResetGlobalTimeScale();

}  // namespace FightUtility

}  // namespace Mordane

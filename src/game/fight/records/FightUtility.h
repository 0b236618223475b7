#pragma once
#include <vector>

#include "fight/battle/Battle.h"
#include "fight/battle/RoleSnapshot.h"
#include "fight/records/Damage.h"
#include "resources/CurveManager.h"

namespace Mordane {

struct BuffData;

// Small questions and switches that skills, buffs, shots and effects share.
class FightUtility {
 public:
  using Entities = std::vector<Character*>;

  static bool TestUnitTypes(int64_t unitTypes, int64_t unitType) { return (unitTypes & unitType) != 0; }
  static bool IsSkillContinuousCountType(int skillType);
  static bool IsBackstabDamage(const Vector3& damagePosition, const Character& entity);

  // Does it stand in the way? Never a dead one, or one with NoCollide.
  static bool IsEntityRushBlock(const Character& entity);
  static bool IsEntityBeatBackBlock(const Character& entity);
  static bool IsBulletBlock(const Character& entity);
  static bool IsEntityOverlapBlock(const Character& entity);
  static bool IsHeroRushBlock(const Character& entity);
  static bool IsBulletReflectEntityCollide(const Character& entity);
  static bool IsBulletReboundEntityCollide(const Character& entity, FightCampType campType);

  static float EvaluateFightCurve(int curveID, int ms);
  static Vector3 EvaluateFightCurve(const FightCurveInfo& curveInfo, int ms);

  static Vector3 GetGroundPos(const Vector3& position);
  static Vector3 GetNavMeshPos(const Vector3& position);
  static bool GetNavMeshPosCurArea(const Character& entity, const Vector3& position, float maxDistance,
                                   Vector3& newPos);
  static Vector3 GetNavMeshPosCurArea(const Character& entity, const Vector3& position, const Vector3& defaultPos);
  static Vector3 GetNavMeshRandomPosCurArea(const Character& entity, const Vector3& position, float maxDistance,
                                            const Vector3& defaultPos);

  // Distance covered between two times by a motion with constant acceleration; it never runs backwards.
  static float CalcMoveDistance(float speed, float acceleration, int64_t startTime, int64_t lastTime, int64_t curTime);
  static bool CalcHeroRushNeedChangeForward(const Vector3& forward, const Vector3& hitNormal, Vector3& newForward);

  // Points from a flat list x, y, z, x, y, z, ...
  static std::vector<Vector3> CreateFormation(const List<float>& floats);
  static std::vector<std::vector<Vector3>> CreateFormationGroup(const List<List<float>>& arrays);

  static int SummonMonster(Character& leader, int skillID, int monsterID, const Vector3& position,
                           const Vector3& forward);  // by the leader's script; 0 without one
  static int GetSummonMonsterCount(const Character& entity);
  static Entities GetSummonMonstersSkillValidByUnitTypes(const Character& entity, int64_t unitTypes);
  static Entities GetFollowSoldiers(const Character& entity);
  static Entities GetFollowSoldiersByUnitTypes(const Character& entity, int64_t unitTypes);  // a mask of 0: nobody
  static int GetFollowSoldierCountByUnitTypes(const Character& entity, int64_t unitTypes);
  static Entities GetFollowSoldiersSkillValidByUnitTypes(const Character& entity, int64_t unitTypes);
  static bool IsExistsFollowSoldiersSkillValidByUnitTypes(const Character& entity, int64_t unitTypes);
  static Entities GetFollowSoldiersCombineValidByUnitTypes(const Character& entity, int64_t unitTypes);
  static std::vector<Entities> GetFollowSoldierGroupsCombineValidByUnitTypes(const Character& entity,
                                                                             int64_t unitTypes);
  static Entities GetFollowOrSummonSoldiersBulletValidByUnitTypes(const Character& entity, int64_t unitTypes);
  static Character* GetLeader(Character* entity);  // of a follower: its leader or none; of others: itself
  static Character* GetLeaderByGID(Battle& battle, int gid);

  static void EnableQuilbitSpecialState(Character& entity, bool isEnable);
  // A follower leaves the fight as a shot or inside a combined unit, and comes back.
  static void EnableSoldierBulletState(Character& entity, bool isEnable);
  static void EnableSoldierCombineState(Character& entity, bool isEnable) {
    EnableSoldierBulletState(entity, isEnable);
  }
  // Puts followers into a summon of their leader. They come out when it dies or leaves, or when the leader leaves.
  static void CombineSoldiers(Character& leader, int summonGID, Entities soldiers);
  static void EnableSoldierTiredState(Character& entity, bool isEnable);
  static void EnableFixationCharacter(Character& entity, bool isEnable);
  static void EnterSkillState(Character& entity, int skillID, const Vector3& targetPosition, int targetGID);
  static void OnSkillStart(Character& entity, int skillID);
  static void OnSkillStop(Character& entity, int skillID);
  static void OnDead(Character& entity);
  static void SetMoveSpeed(Character& entity, int speed);
  static void EnableMove(Character& entity, bool isEnable);
  static void EnableAI(Character& entity, bool isEnable);
  static void BulletWeaponFlyStart(Character& entity);
  static void BulletWeaponFlyEnd(Character& entity, bool isShowWeapon);
  static void NotifyBurnCountDoubled(Character& entity, const BuffData& buffData);

  // Calls into the character's own script.
  static void UpdateHeroFillBulletCD(Character& entity, int leftTime, int totalTime);
  static void SetHeroNextAttackIsLastSkill(Character& entity);
  static void ResetHeroSkillGroupCD(Character& entity, int skillType);
  static void OnHeroUndyingRageTrigger(Character& entity);
  static void OnEntityDropRewardItem(int entityGID, int rewardID, int count);

  static void PlayHit(const DamageResult& damageResult, int casterCharacterID, bool isEnterHit);
  static void ShowDamageTips(const DamageResult& damageResult, const Vector3& damagePosition, int casterGID,
                             int skillBlessType);
  static void ShowDamageTips(Character& entity, int value, int skillBlessType);  // a negative value marks a heal

  static void SetGloalTimeScale(float timeScale);
  static void ResetGlobalTimeScale();
  static int GetTimeScaleRatio(const RoleSnapshot& casterSnapshot);
};

}  // namespace Mordane

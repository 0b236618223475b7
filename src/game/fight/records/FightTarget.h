#pragma once
#include <vector>

#include "characters/FightTypes.h"

namespace Mordane {

class Battle;
struct BulletData;
class Character;

// Shapes and target rules that rows of skills, buffs and effects carry. A unit-type mask of 0 matches every fighter.
struct FightTargetRangeParam : Counted {
  FightTargetRangeType rangeType = FightTargetRangeType::Single;
  bool isAnchorTarget = false;   // centred on the target position, not on the cast position
  bool isExcludeTarget = false;  // never finds the given target
};
DESCRIBE(FightTargetRangeParam, rangeType, isAnchorTarget, isExcludeTarget)
template <FightTargetRangeType Type>
struct FightTargetRangeParamOf : FightTargetRangeParam {
  FightTargetRangeParamOf() { rangeType = Type; }
};
struct FightTargetRangeParamSingle : FightTargetRangeParamOf<FightTargetRangeType::Single> {};
DESCRIBE(FightTargetRangeParamSingle)
struct FightTargetRangeParamCircle : FightTargetRangeParamOf<FightTargetRangeType::Circle> {
  float radius = 0;
};
DESCRIBE(FightTargetRangeParamCircle, radius)
struct FightTargetRangeParamSector : FightTargetRangeParamOf<FightTargetRangeType::Sector> {
  float radius = 0, halfAngle = 0;  // degrees
};
DESCRIBE(FightTargetRangeParamSector, radius, halfAngle)
struct FightTargetRangeParamRectangle : FightTargetRangeParamOf<FightTargetRangeType::Rectangle> {
  float width = 0, height = 0;
};
DESCRIBE(FightTargetRangeParamRectangle, width, height)
struct FightTargetRangeParamAnnulus : FightTargetRangeParamOf<FightTargetRangeType::Annulus> {
  float minRadius = 0, maxRadius = 0;
};
DESCRIBE(FightTargetRangeParamAnnulus, minRadius, maxRadius)
struct FightTargetRangeParamGlobal : FightTargetRangeParamOf<FightTargetRangeType::Global> {};
DESCRIBE(FightTargetRangeParamGlobal)

struct FightTargetRangeConf : Counted {
  int targetType = 0;  // a FightTargetType
  int64_t unitTypes = 0;
  int targetCount = 0;  // for callers to apply: the queries return every match
  Ref<FightTargetRangeParam> param;
};
DESCRIBE(FightTargetRangeConf, targetType, unitTypes, targetCount, param)

struct FightTargetFilterParam : Counted {
  FightTargetFilterType filterType{};
};
DESCRIBE_CLASS(FightTargetFilterParam)
struct FightTargetFilterParamDistanceShortest : FightTargetFilterParam {
  FightTargetFilterParamDistanceShortest() { filterType = FightTargetFilterType::DistanceShortest; }
};
DESCRIBE(FightTargetFilterParamDistanceShortest)

struct FightTargetFilterConf : Counted {
  int targetType = 0;
  int64_t unitTypes = 0;
  float range = 0;  // 1e-4 or less means no limit
  Ref<FightTargetFilterParam> param;
};
DESCRIBE(FightTargetFilterConf, targetType, unitTypes, range, param)

// Moves and turns an effect: where it starts and which way it faces, computed from the place of the cast.
struct FightTransformCorrectConf : Counted {
  int castPositionType = 0;                          // a FightPositionType
  int castForwardType = 0;                           // a FightForwardType
  int targetPositionType = 0;                        // a FightPositionType
  Vector3 castPositionOffset, targetPositionOffset;  // +z points along the new cast direction
  bool isNeedRecalcForward = false;                  // afterwards turns towards the new target position
  float angle = 0, randomAngle = 0;                  // degrees
};
DESCRIBE(FightTransformCorrectConf, castPositionType, castForwardType, targetPositionType, castPositionOffset,
         targetPositionOffset, isNeedRecalcForward, angle, randomAngle)

// Tells which fighters a caster may target.
class FightTarget {
 public:
  static bool IsEnemy(FightCampType campType, FightCampType targetCampType) { return campType != targetCampType; }
  static bool IsFriend(FightCampType campType, FightCampType targetCampType) { return campType == targetCampType; }
  static bool IsTargetValid(int gid, FightCampType campType, int targetType, int64_t unitTypes,
                            const Character& target);
  // For collisions: also refuses fighters that nothing may touch (NoCollide).
  static bool IsTargetCollideValid(int gid, FightCampType campType, int targetType, int64_t unitTypes,
                                   const Character& target);
  // For every automatic choice: also refuses enemies that hide from targeting (NoEnemyTarget).
  static bool IsTargetFilterValid(int gid, FightCampType campType, int targetType, int64_t unitTypes,
                                  const Character& target);
};

// One collision of a sweep.
struct FightCollideInfo {
  Character* entity = nullptr;       // the fighter hit, or null
  BulletData* bulletData = nullptr;  // the shot hit, or null
  Vector3 hitNormal;                 // on the ground, facing the mover
  float t = 0;                       // time of the hit: 0 at the old position, 1 at the new one
};

// Shape queries over all fighters and shots of a battle. Results are appended to the caller's list, in order of entry
// into the battle.
class FightTargetManager {
 public:
  using Entities = std::vector<Character*>;

  static void GetRangeTargets(const FightTargetRangeConf& conf, int gid, FightCampType campType,
                              const Vector3& position, const Vector3& forward, const Vector3& targetPosition,
                              const Character* target, const Vector3& extraRangeRatio, Entities& entities);
  static void GetFilterTargets(const FightTargetRangeConf& conf, int gid, FightCampType campType,
                               const Vector3& position, const Vector3& forward, const Vector3& targetPosition,
                               const Character* target, const Vector3& extraRangeRatio, Entities& entities);
  static void GetRangeCircleTargets(int gid, FightCampType campType, const Vector3& position, const Character* target,
                                    int targetType, int64_t unitTypes, bool isExcludeTarget, float circleRadius,
                                    Entities& entities);
  static void GetFilterCircleTargets(int gid, FightCampType campType, const Vector3& position, const Character* target,
                                     int targetType, int64_t unitTypes, bool isExcludeTarget, float circleRadius,
                                     Entities& entities);
  // The rectangle begins at `position` and reaches forward.
  static void GetRangeRectTargets(int gid, FightCampType campType, const Vector3& position, const Vector3& forward,
                                  const Character* target, int targetType, int64_t unitTypes, bool isExcludeTarget,
                                  float rectWidth, float rectHeight, Entities& entities);

  // Returns the nearest fighter that fits, or null. A range of 0 means no limit.
  static Character* GetFilterTargetDistanceShortest(int gid, FightCampType campType, const Vector3& position,
                                                    int targetType, int64_t unitTypes, float range,
                                                    FunctionRef<bool(Character&)> extraValidFunc);
  // Returns the fighter that the filter of `conf` chooses, or null.
  static Character* GetFilterTarget(const FightTargetFilterConf& conf, int gid, FightCampType campType,
                                    const Vector3& position, FunctionRef<bool(Character&)> extraValidFunc);
  static Character* GetFilterTarget(const FightTargetFilterConf& conf, int gid, FightCampType campType,
                                    const Vector3& position);

  // Finds the shots of other camps that an attack may strike back.
  static void GetRangeEnemyBeReboundBullets(const FightTargetRangeConf& conf, FightCampType campType,
                                            const Vector3& position, const Vector3& forward,
                                            const Vector3& targetPosition, const Vector3& extraRangeRatio,
                                            std::vector<BulletData*>& bulletDatas);

  // Finds every collision of a circle that moves from oldPos to newPos, in order of t.
  using CollideInfos = std::vector<FightCollideInfo>;
  static void SweepCircleEnemies(FightCampType campType, const Vector3& oldPos, const Vector3& newPos, float radius,
                                 CollideInfos& collideInfos);
  static void SweepCircleEntities(const Vector3& oldPos, const Vector3& newPos, float radius,
                                  CollideInfos& collideInfos);
  static void SweepCircleEnemyReboundBullets(FightCampType campType, const Vector3& oldPos, const Vector3& newPos,
                                             float radius, CollideInfos& collideInfos);
  static void SweepCircleEnemyBeReboundBullets(FightCampType campType, const Vector3& oldPos, const Vector3& newPos,
                                               float radius, CollideInfos& collideInfos);
  // Finds the first blocker that is hit before collideInfo.t, which the caller sets. False if there is none.
  static bool RaycastCircleEnemyRushBlock(FightCampType campType, const Vector3& oldPos, const Vector3& newPos,
                                          float radius, FightCollideInfo& collideInfo);
  static bool RaycastCircleEnemyBeatBackBlock(FightCampType campType, const Vector3& oldPos, const Vector3& newPos,
                                              float radius, FightCollideInfo& collideInfo);
  static bool RaycastCircleEnemyBulletBlock(FightCampType campType, const Vector3& oldPos, const Vector3& newPos,
                                            float radius, FightCollideInfo& collideInfo);
};

namespace FightUtility {

// Whether a fighter is in the way. Never true for a dead one, or one with NoCollide.
bool IsEntityRushBlock(const Character& entity);
bool IsEntityBeatBackBlock(const Character& entity);
bool IsBulletBlock(const Character& entity);
bool IsEntityOverlapBlock(const Character& entity);
bool IsHeroRushBlock(const Character& entity);
bool IsBulletReflectEntityCollide(const Character& entity);
bool IsBulletReboundEntityCollide(const Character& entity, FightCampType campType);

}  // namespace FightUtility

}  // namespace Mordane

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
  int targetCount = 0;  // for the callers: the queries answer every match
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
  float range = 0;  // 1e-4 or less: unlimited
  Ref<FightTargetFilterParam> param;
};
DESCRIBE(FightTargetFilterConf, targetType, unitTypes, range, param)

// Where an effect starts and points, worked out anew from the place of the cast.
struct FightTransformCorrectConf : Counted {
  int castPositionType = 0;                          // a FightPositionType
  int castForwardType = 0;                           // a FightForwardType
  int targetPositionType = 0;                        // a FightPositionType
  Vector3 castPositionOffset, targetPositionOffset;  // turned so that +z is the new cast direction
  bool isNeedRecalcForward = false;                  // aims at the target position again
  float angle = 0, randomAngle = 0;                  // degrees
};
DESCRIBE(FightTransformCorrectConf, castPositionType, castForwardType, targetPositionType, castPositionOffset,
         targetPositionOffset, isNeedRecalcForward, angle, randomAngle)

// Whom a caster may target.
class FightTarget {
 public:
  static bool IsEnemy(FightCampType campType, FightCampType targetCampType) { return campType != targetCampType; }
  static bool IsFriend(FightCampType campType, FightCampType targetCampType) { return campType == targetCampType; }
  static bool IsTargetValid(int gid, FightCampType campType, int targetType, int64_t unitTypes,
                            const Character& target);
  // Also refuses those that nothing may touch (NoCollide): for collisions.
  static bool IsTargetCollideValid(int gid, FightCampType campType, int targetType, int64_t unitTypes,
                                   const Character& target);
  // Also refuses enemies that hide from targeting (NoEnemyTarget): for every automatic choice.
  static bool IsTargetFilterValid(int gid, FightCampType campType, int targetType, int64_t unitTypes,
                                  const Character& target);
};

// One collision of a sweep.
struct FightCollideInfo {
  Character* entity = nullptr;       // the fighter hit, or none
  BulletData* bulletData = nullptr;  // the shot hit, or none
  Vector3 hitNormal;                 // on the ground, facing the mover
  float t = 0;                       // when: 0 at the old position, 1 at the new one
};

// Shape questions over all fighters and shots of a battle. Answers are appended to the caller's list, in order of
// entry.
class FightTargetManager {
 public:
  using Entities = std::vector<Character*>;

  static void GetRangeTargets(Battle& battle, const FightTargetRangeConf& conf, int gid, FightCampType campType,
                              const Vector3& position, const Vector3& forward, const Vector3& targetPosition,
                              const Character* target, const Vector3& extraRangeRatio, Entities& entities);
  static void GetFilterTargets(Battle& battle, const FightTargetRangeConf& conf, int gid, FightCampType campType,
                               const Vector3& position, const Vector3& forward, const Vector3& targetPosition,
                               const Character* target, const Vector3& extraRangeRatio, Entities& entities);
  static void GetRangeCircleTargets(Battle& battle, int gid, FightCampType campType, const Vector3& position,
                                    const Character* target, int targetType, int64_t unitTypes, bool isExcludeTarget,
                                    float circleRadius, Entities& entities);
  static void GetFilterCircleTargets(Battle& battle, int gid, FightCampType campType, const Vector3& position,
                                     const Character* target, int targetType, int64_t unitTypes, bool isExcludeTarget,
                                     float circleRadius, Entities& entities);
  // The rectangle begins at `position` and reaches forward.
  static void GetRangeRectTargets(Battle& battle, int gid, FightCampType campType, const Vector3& position,
                                  const Vector3& forward, const Character* target, int targetType, int64_t unitTypes,
                                  bool isExcludeTarget, float rectWidth, float rectHeight, Entities& entities);

  // The nearest fighter that fits, or none; a range of 0 is unlimited.
  static Character* GetFilterTargetDistanceShortest(Battle& battle, int gid, FightCampType campType,
                                                    const Vector3& position, int targetType, int64_t unitTypes,
                                                    float range, FunctionRef<bool(Character&)> extraValidFunc);
  // The fighter that the conf's filter chooses, or none.
  static Character* GetFilterTarget(Battle& battle, const FightTargetFilterConf& conf, int gid, FightCampType campType,
                                    const Vector3& position, FunctionRef<bool(Character&)> extraValidFunc);
  static Character* GetFilterTarget(Battle& battle, const FightTargetFilterConf& conf, int gid, FightCampType campType,
                                    const Vector3& position);

  // Shots of other camps that an attack may strike back.
  static void GetRangeEnemyBeReboundBullets(Battle& battle, const FightTargetRangeConf& conf, FightCampType campType,
                                            const Vector3& position, const Vector3& forward,
                                            const Vector3& targetPosition, const Vector3& extraRangeRatio,
                                            std::vector<BulletData*>& bulletDatas);

  // A circle that moves from oldPos to newPos: every collision, in order of t.
  using CollideInfos = std::vector<FightCollideInfo>;
  static void SweepCircleEnemies(Battle& battle, FightCampType campType, const Vector3& oldPos, const Vector3& newPos,
                                 float radius, CollideInfos& collideInfos);
  static void SweepCircleEntities(Battle& battle, const Vector3& oldPos, const Vector3& newPos, float radius,
                                  CollideInfos& collideInfos);
  static void SweepCircleEnemyReboundBullets(Battle& battle, FightCampType campType, const Vector3& oldPos,
                                             const Vector3& newPos, float radius, CollideInfos& collideInfos);
  static void SweepCircleEnemyBeReboundBullets(Battle& battle, FightCampType campType, const Vector3& oldPos,
                                               const Vector3& newPos, float radius, CollideInfos& collideInfos);
  // The first blocker nearer than collideInfo.t, which the caller presets; false when there is none.
  static bool RaycastCircleEnemyRushBlock(Battle& battle, FightCampType campType, const Vector3& oldPos,
                                          const Vector3& newPos, float radius, FightCollideInfo& collideInfo);
  static bool RaycastCircleEnemyBeatBackBlock(Battle& battle, FightCampType campType, const Vector3& oldPos,
                                              const Vector3& newPos, float radius, FightCollideInfo& collideInfo);
  static bool RaycastCircleEnemyBulletBlock(Battle& battle, FightCampType campType, const Vector3& oldPos,
                                            const Vector3& newPos, float radius, FightCollideInfo& collideInfo);
};

namespace FightUtility {

// Does it stand in the way? Never a dead one, or one with NoCollide.
bool IsEntityRushBlock(const Character& entity);
bool IsEntityBeatBackBlock(const Character& entity);
bool IsBulletBlock(const Character& entity);
bool IsEntityOverlapBlock(const Character& entity);
bool IsHeroRushBlock(const Character& entity);
bool IsBulletReflectEntityCollide(const Character& entity);
bool IsBulletReboundEntityCollide(const Character& entity, FightCampType campType);

}  // namespace FightUtility

}  // namespace Mordane

#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/records/Skill.h"
#include "mordane/math/FightMathUtils.h"
#include "mordane/math/FightPhysics2D.h"
#include "mordane/skills/SkillFrame.h"

// Skills that any monster may have.
namespace Mordane {

// The plain attack of a monster: a timeline whose hit frames fire groups of effects.
struct SkillResultConfMonsterCommon : EffectGroupSkillConf<101> {
  bool isComboForever = false;  // until it is stopped
};
DESCRIBE(SkillResultConfMonsterCommon, isComboForever)
struct SkillResultMonsterCommon final : SkillOf<SkillResultConfMonsterCommon, Monster> {
  using SkillOf::SkillOf;
  bool IsComboRepeated(const SkillData& cast) const override {
    return conf.isComboForever || SkillOf::IsComboRepeated(cast);
  }
};

// Strikes on the line ahead of the monster, as near to its target as it reaches.
struct SkillResultConfMonsterLockTargetDistance : EffectGroupSkillConf<102> {
  float lockTargetRandomDistance = 0;  // how far the point may miss
};
DESCRIBE(SkillResultConfMonsterLockTargetDistance, lockTargetRandomDistance)
struct SkillResultMonsterLockTargetDistance final : SkillOf<SkillResultConfMonsterLockTargetDistance, Monster> {
  using SkillOf::SkillOf;
  void OnHitFrame(SkillData& cast) override {
    if (const Fighter* target = cast.GetTarget()) cast.targetPosition = GetStrikePoint(cast, target->GetPosition());
    FightEffectParams params = GetEffectParams(cast);
    params.AimAtPlace(cast.targetPosition);
    FireNextGroup(cast, params);
  }
  Vector3 GetStrikePoint(const SkillData& cast, const Vector3& target) const {
    const Vector3 position = cast.GetPosition(), forward = cast.GetForward();
    const Vector3 point =
        FightPhysics2D::ClosestPtPointSegment(target, position, position + cast.GetConf().releaseRange * forward);
    const float miss = conf.lockTargetRandomDistance;
    if (miss <= FightDefs::CommonEpsilon) return point;
    const float distance = FightMathUtils::Distance2D(position, point);
    return position + (distance + FightBattleManager::RandNumber(std::max(-distance, -miss), miss)) * forward;
  }
};

// The plain attack of a monster as a hands-off cast.
struct SkillResultConfMonsterCommonHandsOff : EffectGroupSkillConf<107> {};
DESCRIBE(SkillResultConfMonsterCommonHandsOff)
using SkillResultMonsterCommonHandsOff = SkillOf<SkillResultConfMonsterCommonHandsOff, MonsterHandsOff>;

extern const Rows MonsterSkills = {
    SkillResults::RowOf<SkillResultMonsterCommon>(),
    SkillResults::RowOf<SkillResultMonsterLockTargetDistance>(),
    SkillResults::RowOf<SkillResultMonsterCommonHandsOff>(),
};

}  // namespace Mordane

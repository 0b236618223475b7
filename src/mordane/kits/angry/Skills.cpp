#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/records/BulletData.h"
#include "mordane/fight/records/BulletManager.h"
#include "mordane/fight/records/Skill.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/kits/angry/CritArrow.h"
#include "mordane/kits/angry/Events.h"
#include "mordane/math/FightMathUtils.h"
#include "mordane/skills/VolleySkill.h"

// Skills of the blessing of anger.
namespace Mordane {

// Like SkillResultConfHeroCommonHandsOff.
using SkillResultBlessAngryTrackArrow =
    BlessingSkill<5200, "SkillResultConfBlessAngryTrackArrow", FightEventArgsBlessAngryTrackArrowCorrect>;
// Like SkillResultConfHeroCommonHandsOff.
using SkillResultBlessAngryThrowBomb =
    BlessingSkill<5201, "SkillResultConfBlessAngryThrowBomb", FightEventArgsBlessAngryThrowBombCorrect>;

struct SkillExtraParamsBlessAngryCritArrow : SkillExtraParams {
  int extraBulletCount = 0;
};

void CastCritArrows(const Fighter& caster, int skillID, int extraBulletCount) {
  SkillExtraParamsBlessAngryCritArrow extra;
  extra.extraBulletCount = extraBulletCount;
  SkillManager::CastHandsOffSkill(RoleSnapshot(caster), skillID,
                                  {caster.GetPosition(), caster.GetForward(), {}, 0, &extra});
}

// A spray of arrows, each at an angle of its own.
struct SkillResultConfBlessAngryCritArrow : SkillResultConfOf<5202, VolleyColumns> {
  bool isReverse = false;  // backwards
  Vector3 bulletOffset;    // of each arrow's start, with z along its way
  float halfAngle = 0;
};
DESCRIBE(SkillResultConfBlessAngryCritArrow, isReverse, bulletOffset, halfAngle)
struct SkillResultBlessAngryCritArrow final : VolleySkill<SkillResultConfBlessAngryCritArrow> {
  using VolleySkill::VolleySkill;
  bool Admit(SkillData& cast, const SkillParams& params) override {
    if (const auto* extra = dynamic_cast<const SkillExtraParamsBlessAngryCritArrow*>(params.extraSkillParams))
      SetExtraBulletCount(cast, extra->extraBulletCount);
    return true;
  }
  void OnHitFrame(SkillData& cast) override {
    for (int i = 0; i < GetBulletCount(cast); ++i) {
      const Vector3 way = FightMathUtils::Rotate2D(conf.isReverse ? -cast.castForward : cast.castForward,
                                                   FightBattleManager::RandNumber(-conf.halfAngle, conf.halfAngle));
      BulletManager::AddBullet(conf.bulletID, cast.casterSnapshot, skill.GetID(), cast.blessType,
                               {cast.castPosition + FightMathUtils::Along(way, conf.bulletOffset), way});
    }
  }
};

extern const Rows AngrySkills = {
    SkillResults::RowOf<SkillResultBlessAngryTrackArrow>(),
    SkillResults::RowOf<SkillResultBlessAngryThrowBomb>(),
    SkillResults::RowOf<SkillResultBlessAngryCritArrow>(),
};

}  // namespace Mordane

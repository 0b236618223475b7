#include "mordane/buffs/Triggers.h"

#include "mordane/kits/wolf/Events.h"

// Triggers for the hits, the dimension slash and the bullet moment of the Wolf.
namespace Mordane {

struct BuffTriggerConfHeroWolfSkillHit : BuffTriggerConfOf<1150, SkillColumns, HitCountColumns, RestColumn> {
  bool isTargetDimensionSlash = false;  // only hits on slashed targets count
};
DESCRIBE(BuffTriggerConfHeroWolfSkillHit, isTargetDimensionSlash)
struct BuffTriggerHeroWolfSkillHit final : HitCountTrigger<BuffTriggerConfHeroWolfSkillHit> {
  using HitCountTrigger::HitCountTrigger;
  bool IsTargetFit(const AttrComponent& target) const override {
    return !conf.isTargetDimensionSlash || target.GetAttr(AttrType::HeroWolfDimensionSlashState) > 0;
  }
};

extern const Rows WolfTriggers = {
    BuffTriggers::RowOf<BuffTriggerHeroWolfSkillHit>(),
    // For a buff of the enemy that was slashed.
    Always<1151, "BuffTriggerConfHeroWolfDimensionSlashStateLeaveSelf",
           FightEventArgsHeroWolfDimensionSlashStateLeaveSelf>(),
    Always<1152, "BuffTriggerConfHeroWolfBulletMomentEnterSelf", FightEventArgsHeroWolfBulletMomentEnterSelf>(),
    Always<1153, "BuffTriggerConfHeroWolfBulletMomentLeaveSelf", FightEventArgsHeroWolfBulletMomentLeaveSelf>(),
};

}  // namespace Mordane

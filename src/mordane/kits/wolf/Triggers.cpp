#include "mordane/buffs/Triggers.h"

#include "mordane/kits/wolf/Events.h"

// Triggers for the hits, the dimension slash and the bullet moment of the Wolf.
namespace Mordane {

// Fires at every hitCount-th strike that hurts, however many enemies it hits.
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

// For a buff of the enemy: fires when its slash ends.
using BuffTriggerHeroWolfDimensionSlashStateLeaveSelf =
    EventTrigger<Named<BuffTriggerConfOf<1151>, "BuffTriggerConfHeroWolfDimensionSlashStateLeaveSelf">,
                 FightEventArgsHeroWolfDimensionSlashStateLeaveSelf>;

extern const Rows WolfTriggers = {
    BuffTriggers::RowOf<BuffTriggerHeroWolfSkillHit>(),
    BuffTriggers::RowOf<BuffTriggerHeroWolfDimensionSlashStateLeaveSelf>(),
    Always<1152, "BuffTriggerConfHeroWolfBulletMomentEnterSelf", FightEventArgsHeroWolfBulletMomentEnterSelf>(),
    Always<1153, "BuffTriggerConfHeroWolfBulletMomentLeaveSelf", FightEventArgsHeroWolfBulletMomentLeaveSelf>(),
};

}  // namespace Mordane

#pragma once
#include "mordane/fight/Ring.h"
#include "mordane/skills/SkillFrame.h"

namespace Mordane {

// The timeline of a ring may be left out.
template <int Kind, class... More>
using RingSkillConf = SkillResultConfOf<Kind, PictureColumns, RingColumns, More...>;

// A ring around the place of the cast, which fires its effects at each enemy that it passes. The cast lasts as long as
// the ring, however long the timeline is.
class RingSkill : public SkillFrame {
 public:
  template <class Conf>
  RingSkill(Skill& owner, const CastPlan& itsPlan, const Conf& conf)
      : SkillFrame(owner, itsPlan, conf),
        effects(FightEffectManager::CreateEffects(conf.effectConfs)),
        picture(conf),
        columns(conf) {}

 protected:
  // How the caster's buffs correct one ring; kept in cast.State<Ratios>(this).
  struct Ratios {
    float width = 1, radius = 1;
    int speed = 10000;
  };

  bool CastSkill(SkillData& cast) override;
  virtual void Update(SkillData& cast);
  virtual float GetWidth(const Ratios&) const { return columns.annulusWidth; }

  FightEffectList effects;

 private:
  const PictureColumns& picture;
  const RingColumns& columns;
};

}  // namespace Mordane

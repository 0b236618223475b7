#pragma once
#include "fight/Ring.h"
#include "skills/SkillFrame.h"

namespace Mordane {

// Here the timeline is only the picture of the ring, and may be left out.
template <int Kind, class... More>
using RingSkillConf = SkillResultConfOf<Kind, TimelineColumns, RingColumns, More...>;

// A ring around the place of the cast, which fires its effects at each enemy that it passes. The cast lasts as long as
// the ring, whatever becomes of the picture.
class RingSkill : public SkillFrame {
 public:
  template <class Conf>
  RingSkill(Skill& owner, const CastPlan& itsPlan, const Conf& conf)
      : SkillFrame(owner, itsPlan, conf), effects(FightEffectManager::CreateEffects(conf.effectConfs)), columns(conf) {}

 protected:
  // What corrections make of one ring: cast.State<Ratios>(this).
  struct Ratios {
    float width = 1, radius = 1;
    int speed = 10000;
  };

  bool CastSkill(SkillData& cast) override;
  virtual void Update(SkillData& cast);
  virtual float GetWidth(const Ratios&) const { return columns.annulusWidth; }

  FightEffectList effects;

 private:
  const RingColumns& columns;
};

}  // namespace Mordane

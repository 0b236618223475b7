#include "mordane/skills/RingSkill.h"

#include "mordane/characters/Fighter.h"
#include "mordane/math/Ratio.h"
#include "mordane/presentation/TimelineData.h"
#include "mordane/skills/Movement.h"

namespace Mordane {

namespace {

struct Spread {
  Ring ring;
  int usedTime = 0;
};

}  // namespace

bool RingSkill::CastSkill(SkillData& cast) {
  const Ratios& ratios = cast.State<Ratios>(this);
  if (picture.skillExpID != 0) {
    TimelineData& data = CreateTimelineData(cast);
    data.SetEffectGroupIndex(0);
    data.EffectScale = {ratios.width, ratios.width, ratios.width};
    cast.Play(this, picture.skillExpID, data, {}, {.speed = cast.GetTimelineSpeed()});
  }
  cast.State<Spread>(this).ring.Grow(columns, 0, cast.GetTimeline(this), ratios.radius);
  cast.EachTick(this, [this, &cast] { Update(cast); });
  return true;
}

void RingSkill::Update(SkillData& cast) {
  const Ratios& ratios = cast.State<Ratios>(this);
  auto& [ring, usedTime] = cast.State<Spread>(this);
  const int step = PartOf(GetTickTime(cast), ratios.speed);
  usedTime = Saturated(int64_t{usedTime} + std::max(0, step));
  ring.Grow(columns, usedTime, cast.GetTimeline(this), ratios.radius);
  for (Fighter* target : StillThere(ring.Sweep(columns, cast.casterSnapshot, static_cast<int>(FightTargetType::Enemy),
                                               cast.castPosition, GetWidth(ratios))))
    FireAt(cast, effects, *target);
  if (usedTime >= columns.totalTime) Finish(cast);
}

}  // namespace Mordane

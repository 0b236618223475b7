/*
 * Tells where a cast acts from, what it aims at and how fast its time runs. Places follow the
 * living caster or stay at the place of the cast, as its plan says.
 */
#include "mordane/fight/records/SkillData.h"

#include "mordane/characters/Fighter.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/records/Skill.h"
#include "mordane/math/Ratio.h"

namespace Mordane {

SkillData::SkillData(int itsGid, Skill& itsSkill, int caster, bool handsOff, int64_t now)
    : FightRecord(&itsSkill.budget),
      gid(itsGid),
      skill(itsSkill),
      casterGID(caster),
      isHandsOff(handsOff),
      startTime(now),
      blessType(itsSkill.skillConf->blessType) {}
const SkillConf& SkillData::GetConf() const { return *skill.skillConf; }
Fighter* SkillData::GetCaster() const { return Battle::GetInstance().GetCharacter(casterGID); }
Fighter* SkillData::GetTarget() const { return Battle::GetInstance().GetCharacter(GetTargetGID()); }

Vector3 SkillData::GetPosition() const {
  // Also falls back to the stored place when the caster has left the battle.
  const Fighter* caster = plan.isHandsOff || plan.actsFromCastPlace ? nullptr : GetCaster();
  return caster ? caster->GetPosition() : castPosition;
}
Vector3 SkillData::GetForward() const {
  const Fighter* caster = plan.isHandsOff || plan.actsFromCastPlace ? nullptr : GetCaster();
  return caster ? caster->GetForward() : castForward;
}
// A cast on oneself follows GetPosition and ignores the stored targetPosition.
Vector3 SkillData::GetTargetPosition() const { return plan.aim == CastPlan::Self ? GetPosition() : targetPosition; }

// At least 1, as ToBattleTime divides by it. An aspdRatio of 15000 at a timeScaleRatio of 10000
// gives 15000: 200 ms of battle are then 300 ms of the cast, and its timelines play at 1.5.
static int64_t SpeedOf(const SkillData& cast) {
  return std::max<int64_t>(1, int64_t{cast.aspdRatio} * cast.timeScaleRatio / 10000);
}
int SkillData::ToCastTime(int ms) const { return std::max(0, Saturated(ms * SpeedOf(*this) / 10000)); }
int SkillData::ToBattleTime(int ms) const { return std::max(0, Saturated(int64_t{ms} * 10000 / SpeedOf(*this))); }
float SkillData::GetTimelineSpeed() const { return static_cast<float>(SpeedOf(*this)) * 0.0001f; }

SCRIPT_CLASS(SkillData, COMPUTED("GID", [](SkillData& self) { return self.gid; }),
             COMPUTED("IsStop", [](SkillData& self) { return self.isStop; }))

}  // namespace Mordane

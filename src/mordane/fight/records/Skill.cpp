/*
 * Builds the shared object behind one row of skills and turns moments of a cast into state changes
 * and events. The constructor makes the result that runs the casts. Timeline marks then move the
 * castState of the cast that is passed in, while the three event methods only report to the
 * caster. What belongs to a single cast is read from SkillData, because one Skill serves many
 * casts.
 */
#include "mordane/fight/records/Skill.h"

#include "mordane/engine/Log.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/fight/records/SkillManager.h"

namespace Mordane {

// resultConf reads the member skillConf, since the parameter has been moved from by then; this
// needs skillConf to be declared first. Without a resultConf, result stays null and SkillManager
// refuses the casts of this skill.
Skill::Skill(Ref<SkillConf> conf) : skillConf(std::move(conf)), resultConf(skillConf->resultConf) {
  if (resultConf)
    result = SkillResults::Make(*this, *resultConf);
  else
    LogError(fmt::format("table_skill {}: it has no resultConf", skillConf->id));
}

int Skill::GetASPDRatio(const RoleSnapshot& casterSnapshot) const {
  // Every type but SpecialAttack, a rush included, takes the ratio of the common attack.
  const bool isSpecial = skillConf->skillType == static_cast<int>(SkillType::SpecialAttack);
  return casterSnapshot.GetAttr(isSpecial ? AttrType::FinalASPDRatioSpecialAttack
                                          : AttrType::FinalASPDRatioCommonAttack);
}

// The three cast marks overwrite castState without regard to its old value. RushInterrupt acts on
// the fighter's rush slot, not on `cast`, and does nothing if that slot is empty.
void Skill::OnTimelineEvent(Fighter& fighter, SkillData& cast, SkillTimelineEventType eventType) {
  switch (eventType) {
    case SkillTimelineEventType::CastPoint: cast.castState = SkillCastState::Point; break;
    case SkillTimelineEventType::CastBackswingPrepare: cast.castState = SkillCastState::BackswingPrepare; break;
    case SkillTimelineEventType::CastBackswingStart: cast.castState = SkillCastState::BackswingStart; break;
    case SkillTimelineEventType::RushInterrupt: SkillManager::StopRushHandsOnSkill(fighter); break;
    case SkillTimelineEventType::SkillEvent: break;
  }
}

void Skill::OnSkillStart(Fighter& fighter, SkillData& cast, const Vector3& castPosition, const Vector3& castForward,
                         const Vector3& targetPosition, int targetGID) {
  // The element comes from the cast and not from the row, because it may change while the cast
  // runs.
  FightEventManager::InvokeEntityEvent(fighter, FightEventArgsSkillStart{.skillID = GetID(),
                                                                         .skillBlessType = cast.blessType,
                                                                         .castPosition = castPosition,
                                                                         .castForward = castForward,
                                                                         .targetPosition = targetPosition,
                                                                         .targetGID = targetGID,
                                                                         .isHandsOff = cast.isHandsOff,
                                                                         .skillGID = cast.gid});
}
void Skill::OnSkillEnd(Fighter& fighter, SkillData& cast) {
  FightEventManager::InvokeEntityEvent(
      fighter,
      FightEventArgsSkillEnd{
          .skillID = GetID(), .skillBlessType = cast.blessType, .isHandsOff = cast.isHandsOff, .skillGID = cast.gid});
}
void Skill::OnSkillEvent(Fighter& fighter, SkillData& cast, int skillEventID, const Vector3& castPosition,
                         const Vector3& castForward, const Vector3& targetPosition, int targetGID) {
  // Sets no skillGID or isHandsOff, unlike the events for start and end.
  FightEventManager::InvokeEntityEvent(fighter, FightEventArgsSkillEvent{.skillID = GetID(),
                                                                         .skillBlessType = cast.blessType,
                                                                         .skillEventID = skillEventID,
                                                                         .castPosition = castPosition,
                                                                         .castForward = castForward,
                                                                         .targetPosition = targetPosition,
                                                                         .targetGID = targetGID});
}

}  // namespace Mordane

#include "mordane/fight/records/Skill.h"

#include "mordane/engine/Log.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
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
  const Fighter* caster = plan.isHandsOff || plan.actsFromCastPlace ? nullptr : GetCaster();
  return caster ? caster->GetPosition() : castPosition;
}
Vector3 SkillData::GetForward() const {
  const Fighter* caster = plan.isHandsOff || plan.actsFromCastPlace ? nullptr : GetCaster();
  return caster ? caster->GetForward() : castForward;
}
Vector3 SkillData::GetTargetPosition() const { return plan.aim == CastPlan::Self ? GetPosition() : targetPosition; }

static int64_t SpeedOf(const SkillData& cast) {
  return std::max<int64_t>(1, int64_t{cast.aspdRatio} * cast.timeScaleRatio / 10000);
}
int SkillData::ToCastTime(int ms) const { return std::max(0, Saturated(ms * SpeedOf(*this) / 10000)); }
int SkillData::ToBattleTime(int ms) const { return std::max(0, Saturated(int64_t{ms} * 10000 / SpeedOf(*this))); }
float SkillData::GetTimelineSpeed() const { return static_cast<float>(SpeedOf(*this)) * 0.0001f; }

bool SkillResultBase::OnStartHandsOn(Fighter&, SkillData&, const SkillParams&) { return false; }
bool SkillResultBase::OnStartHandsOff(const RoleSnapshot&, SkillData&, const SkillParams&) { return false; }

Skill::Skill(Ref<SkillConf> conf) : skillConf(std::move(conf)), resultConf(skillConf->resultConf) {
  if (resultConf)
    result = SkillResults::Make(*this, *resultConf);
  else
    LogError(fmt::format("table_skill {}: it has no resultConf", skillConf->id));
}

int Skill::GetASPDRatio(const RoleSnapshot& casterSnapshot) const {
  const bool isSpecial = skillConf->skillType == static_cast<int>(SkillType::SpecialAttack);
  return casterSnapshot.GetAttr(isSpecial ? AttrType::FinalASPDRatioSpecialAttack
                                          : AttrType::FinalASPDRatioCommonAttack);
}

void Skill::OnTimelineEvent(Fighter& character, SkillData& skillData, SkillTimelineEventType eventType) {
  switch (eventType) {
    case SkillTimelineEventType::CastPoint: skillData.castState = SkillCastState::Point; break;
    case SkillTimelineEventType::CastBackswingPrepare: skillData.castState = SkillCastState::BackswingPrepare; break;
    case SkillTimelineEventType::CastBackswingStart: skillData.castState = SkillCastState::BackswingStart; break;
    case SkillTimelineEventType::RushInterrupt: SkillManager::StopRushHandsOnSkill(character); break;
    case SkillTimelineEventType::SkillEvent: break;
  }
}

void Skill::OnSkillStart(Fighter& character, SkillData& skillData, const Vector3& castPosition,
                         const Vector3& castForward, const Vector3& targetPosition, int targetGID) {
  FightEventManager::InvokeEntityEvent(character, FightEventArgsSkillStart{.skillID = GetID(),
                                                                           .skillBlessType = skillData.blessType,
                                                                           .castPosition = castPosition,
                                                                           .castForward = castForward,
                                                                           .targetPosition = targetPosition,
                                                                           .targetGID = targetGID,
                                                                           .isHandsOff = skillData.isHandsOff,
                                                                           .skillGID = skillData.gid});
}
void Skill::OnSkillEnd(Fighter& character, SkillData& skillData) {
  FightEventManager::InvokeEntityEvent(character, FightEventArgsSkillEnd{.skillID = GetID(),
                                                                         .skillBlessType = skillData.blessType,
                                                                         .isHandsOff = skillData.isHandsOff,
                                                                         .skillGID = skillData.gid});
}
void Skill::OnSkillEvent(Fighter& character, SkillData& skillData, int skillEventID, const Vector3& castPosition,
                         const Vector3& castForward, const Vector3& targetPosition, int targetGID) {
  FightEventManager::InvokeEntityEvent(character, FightEventArgsSkillEvent{.skillID = GetID(),
                                                                           .skillBlessType = skillData.blessType,
                                                                           .skillEventID = skillEventID,
                                                                           .castPosition = castPosition,
                                                                           .castForward = castForward,
                                                                           .targetPosition = targetPosition,
                                                                           .targetGID = targetGID});
}

}  // namespace Mordane

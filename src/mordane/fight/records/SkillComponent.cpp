/*
 * Answers questions about what a fighter casts now, how long a skill still cools down and how much
 * energy it has, and keeps one-time script callbacks per skill. SkillManager fills and clears the
 * two slots; the getters here only read them and treat a stopped cast like an empty slot. Scripts
 * get the same view, and may clear a slot but not fill it.
 */
#include "mordane/fight/records/SkillComponent.h"

#include "mordane/characters/Fighter.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/records/Skill.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/fight/records/SkillManager.h"

namespace Mordane {

// The pointer is borrowed from the slot, so use it at once and don't keep it across a call that
// may end the cast.
static const SkillData* Running(const Ref<SkillData>& slot) { return slot && !slot->isStop ? slot.Get() : nullptr; }

int SkillComponent::GetNormalSkillID() const {
  const SkillData* running = Running(normalSkillData);
  return running ? running->GetConf().id : 0;
}
int SkillComponent::GetRushSkillID() const {
  const SkillData* running = Running(rushSkillData);
  return running ? running->GetConf().id : 0;
}
SkillCastState SkillComponent::GetNormalSkillCastState() const {
  const SkillData* running = Running(normalSkillData);
  return running ? running->castState : SkillCastState::None;
}
SkillCastState SkillComponent::GetRushSkillCastState() const {
  const SkillData* running = Running(rushSkillData);
  return running ? running->castState : SkillCastState::None;
}
bool SkillComponent::IsNormalSkillChargeRushDisable() const {
  const SkillData* running = Running(normalSkillData);
  return running && running->isChargeRushDisable;
}
bool SkillComponent::IsRushSkillCasting() const { return Running(rushSkillData); }

// Counts from the stored release time. Released at 10000 with a cdTime of 3000, the skill has 1800
// ms left at 11200, and 0 at 14000, where the difference is negative. An unknown skill, one
// without a release time and a fighter outside battle also give 0.
int SkillComponent::GetSkillRemainCD(int skillID) const {
  const auto released = skillReleaseTimes.find(skillID);
  const SkillConf* conf = SkillManager::GetSkillConf(skillID);
  if (!conf || released == skillReleaseTimes.end() || !character.IsInBattle()) return 0;
  return static_cast<int>(std::max<int64_t>(0, released->second + conf->cdTime - FightBattleManager::GetTime()));
}

FightSkillEnergyInfo* SkillComponent::GetSkillEnergyInfo(int skillID) const {
  // A plain search will do: OnLearnSkill adds at most one entry per skill.
  for (const auto& info : skillEnergyInfos)
    if (info->skillID == skillID) return info.Get();
  return nullptr;
}

// An empty function replaces the earlier one too, and so cancels it, since CallOnce skips empty
// functions.
void SkillComponent::SetSkillStartedFunction(std::function<void()> function, int skillId) {
  startedFunctions[skillId] = std::move(function);
}
void SkillComponent::SetSkillFinishedFunction(std::function<void()> function, int skillId) {
  finishedFunctions[skillId] = std::move(function);
}

// The function is removed before its call, which may set the next one.
static void CallOnce(std::map<int, std::function<void()>>& functions, int skillId) {
  // The extracted node keeps the function alive during its call, even if the call sets a new one
  // for the same skill or drops all callbacks.
  const auto entry = functions.extract(skillId);
  if (!entry.empty() && entry.mapped()) Guard("The script's callback for a skill", entry.mapped());
}
void SkillComponent::OnSkillStared(int skillId) { CallOnce(startedFunctions, skillId); }
void SkillComponent::OnSkillFinished(int skillId) { CallOnce(finishedFunctions, skillId); }

// For scripts. Clearing a slot stops the cast in it; another cast can't be put in.
template <Ref<SkillData> SkillComponent::* Slot, void (*Stop)(Fighter&)>
constexpr auto SetSlot = [](SkillComponent& self, SkillData* cast) {
  // Null ends the cast through the manager, so its stop hook runs and its holdings are released.
  // Passing the cast that is already in the slot changes nothing.
  if (!cast)
    Stop(self.character);
  else if (self.*Slot != cast)
    throw ValueError("the slot holds another cast");
};

// GenerateSkillGID advances the counter that SkillManager also uses for hands-on casts, so the two
// don't give out the same number.
SCRIPT_CLASS(SkillComponent, OPERATION(GetNormalSkillID), OPERATION(GetRushSkillID), OPERATION(GetNormalSkillCastState),
             OPERATION(GetRushSkillCastState), OPERATION(IsNormalSkillChargeRushDisable), OPERATION(IsRushSkillCasting),
             OPERATION(SetSkillReleaseTime), OPERATION(GetSkillRemainCD), OPERATION(IsSkillCoolDown),
             OPERATION(IsExistsEnergySkill),
             FUNCTION("GetSkillEnergyInfos", [](SkillComponent& self) { return self.skillEnergyInfos; }),
             OPERATION(GetSkillEnergyInfo),
             FUNCTION("GetNormalSkillData", [](SkillComponent& self) { return self.normalSkillData; }),
             FUNCTION("GetRushSkillData", [](SkillComponent& self) { return self.rushSkillData; }),
             FUNCTION("SetNormalSkillData", SetSlot<&Self::normalSkillData, SkillManager::StopNormalHandsOnSkill>),
             FUNCTION("SetRushSkillData", SetSlot<&Self::rushSkillData, SkillManager::StopRushHandsOnSkill>),
             FUNCTION("GenerateSkillGID", [](SkillComponent& self) { return ++self.lastSkillGID; }),
             OPERATION(SetSkillStartedFunction), OPERATION(SetSkillFinishedFunction), OPERATION(OnSkillStared),
             OPERATION(OnSkillFinished))

}  // namespace Mordane

#include "mordane/fight/records/SkillManager.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/fight/battle/AttrComponent.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/Budget.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/records/Skill.h"
#include "mordane/fight/records/SkillComponent.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/foundation/ConfigRows.h"
#include "mordane/math/FightMathUtils.h"
#include "mordane/math/Ratio.h"

namespace Mordane {

using SkillConfs = ConfigRows<SkillConf, "table_skill", RowZero::NeverExists>;

struct MadeSkills : std::unordered_map<int, Ref<Skill>> {};  // by id
static auto& Skills() { return Corvane::KeptState<MadeSkills>(); }

SkillConf* SkillManager::GetSkillConf(int id) { return SkillConfs::GetData(id); }

Skill* SkillManager::GetSkill(int id) {
  if (const auto found = Skills().find(id); found != Skills().end()) return found->second.Get();
  SkillConf* conf = GetSkillConf(id);
  if (!conf) return nullptr;
  return (Skills()[id] = New<Skill>(conf)).Get();
}

float SkillManager::GetReleaseRange(const Fighter&, int skillID) {
  const SkillConf* conf = GetSkillConf(skillID);
  return conf ? conf->releaseRange : 0;
}

int SkillManager::GetSkillType(const Fighter& character, const SkillConf& conf) {
  const bool isProtected = character.attrComponent->GetAttr(AttrType::CommonAttackComboProtect) > 0;
  return isProtected && conf.skillType == static_cast<int>(SkillType::RushAttack)
             ? static_cast<int>(SkillType::CommonAttack)
             : conf.skillType;
}

// Hands-on casts

using Slot = Ref<SkillData> SkillComponent::*;
constexpr Slot Normal = &SkillComponent::normalSkillData, Rush = &SkillComponent::rushSkillData;

// The slot is cleared first, so that the hook may cast the next skill.
static void End(Fighter& character, SkillComponent& component, Slot slot, bool isFinish) {
  const Ref<SkillData> skillData = component.*slot;
  if (!skillData || skillData->isStop) return;
  component.*slot = nullptr;
  skillData->isStop = true;
  skillData->ReleaseForEnd();
  Guard("The end of a skill", [&] { skillData->skill.result->OnStopHandsOn(character, *skillData, isFinish); });
  skillData->ReleaseAll();
}
static void End(Fighter& character, Slot slot, bool isFinish) {
  if (character.skillComponent) End(character, *character.skillComponent, slot, isFinish);
}

static bool Cast(Fighter& character, Slot slot, int skillID, const SkillParams& params) {
  Skill* skill = SkillManager::GetSkill(skillID);
  SkillComponent* component = character.skillComponent.Get();
  if (!skill || !skill->result || !component || !character.IsInBattle() || !character.attrComponent ||
      character.attrComponent->isDead)
    return false;
  if ((skill->skillConf->skillType == static_cast<int>(SkillType::Rush)) != (slot == Rush)) return false;
  if (component->*slot && !(component->*slot)->isStop) return false;
  if (!Reaction::MayBegin() || Battle::GetInstance().IsClearing() || character.IsLeavingBattle()) return false;

  const Ref<SkillData> skillData =
      New<SkillData>(++component->lastSkillGID, *skill, character.CharacterID, false, FightBattleManager::GetTime());
  component->*slot = skillData;
  const Reaction start(&skill->budget, Reaction::Start);
  bool hasStarted = false;
  Guard("The start of a skill", [&] { hasStarted = skill->result->OnStartHandsOn(character, *skillData, params); });
  // If the start hook has ended its own cast, the stop hook has run, and the slot may already hold another cast.
  if (!hasStarted && !skillData->isStop) End(character, *component, slot, false);
  return hasStarted;
}

static SkillParams ParamsOf(const Fighter& character, const Vector3& targetPosition, int targetGID) {
  return {character.GetPosition(), character.GetForward(), targetPosition, targetGID};
}

bool SkillManager::CastNormalHandsOnSkill(Fighter& character, int skillID, const SkillParams& params) {
  return Cast(character, Normal, skillID, params);
}
bool SkillManager::CastNormalHandsOnSkill(Fighter& character, int skillID, const Vector3& targetPosition,
                                          int targetGID) {
  return Cast(character, Normal, skillID, ParamsOf(character, targetPosition, targetGID));
}
bool SkillManager::CastNormalHandsOnSkill(Fighter& character, int skillID, int targetGID) {
  const Fighter* target = character.IsInBattle() ? Battle::GetInstance().GetCharacter(targetGID) : nullptr;
  return target && Cast(character, Normal, skillID, ParamsOf(character, target->GetPosition(), targetGID));
}
bool SkillManager::CastRushHandsOnSkill(Fighter& character, int skillID, const SkillParams& params) {
  return Cast(character, Rush, skillID, params);
}
bool SkillManager::CastRushHandsOnSkill(Fighter& character, int skillID, const Vector3& castForward) {
  return Cast(character, Rush, skillID, {character.GetPosition(), castForward, character.GetPosition(), 0});
}

void SkillManager::FinishCharge(Fighter& character) {
  const Ref<SkillData> skillData = character.skillComponent ? character.skillComponent->normalSkillData : nullptr;
  if (skillData && !skillData->isStop)
    Guard("The release of a skill", [&] { skillData->skill.result->OnFinishCharge(character, *skillData); });
}
void SkillManager::StopNormalHandsOnSkill(Fighter& character) { End(character, Normal, false); }
void SkillManager::StopNormalHandsOnSkillByType(Fighter& character, int skillType) {
  const SkillData* skillData = character.skillComponent ? character.skillComponent->normalSkillData.Get() : nullptr;
  if (skillData && skillData->GetConf().skillType == skillType) StopNormalHandsOnSkill(character);
}
void SkillManager::FinishNormalHandsOnSkill(Fighter& character) { End(character, Normal, true); }
void SkillManager::StopRushHandsOnSkill(Fighter& character) { End(character, Rush, false); }
void SkillManager::FinishRushHandsOnSkill(Fighter& character) { End(character, Rush, true); }

// Hands-off casts

static void End(SkillData& ended, bool isFinish) {
  if (ended.isStop) return;
  const Ref<SkillData> skillData = &ended;
  std::erase(Battle::GetInstance().fightBattleComponent.skillDatas, skillData);
  --skillData->skill.handsOffCasts;
  skillData->isStop = true;
  skillData->ReleaseForEnd();
  Guard("The end of a skill", [&] { skillData->skill.result->OnStopHandsOff(*skillData, isFinish); });
  skillData->ReleaseAll();
}

int SkillManager::CastHandsOffSkill(const RoleSnapshot& casterSnapshot, int id, const SkillParams& params) {
  Skill* skill = GetSkill(id);
  if (!skill || !skill->result) return 0;
  Battle& battle = Battle::GetInstance();
  FightBattleComponent& fight = battle.fightBattleComponent;
  if (battle.IsClearing() || !Reaction::MayBegin() ||
      !skill->budget.HasRoom(skill->handsOffCasts, fight.skillDatas.size(),
                             MaxHandsOffCasts(battle.GetCharacterCount())))
    return 0;
  const Ref<SkillData> skillData = New<SkillData>(++fight.lastSkillGID, *skill, casterSnapshot.gid, true, fight.time);
  skillData->casterSnapshot = casterSnapshot;
  fight.skillDatas.push_back(skillData);
  ++skill->handsOffCasts;
  const Reaction start(&skill->budget, Reaction::Start);
  bool hasStarted = false;
  Guard("The start of a skill",
        [&] { hasStarted = skill->result->OnStartHandsOff(skillData->casterSnapshot, *skillData, params); });
  if (!hasStarted) End(*skillData, false);
  return hasStarted ? skillData->gid : 0;
}
int SkillManager::CastHandsOffSkill(Fighter& character, int id, const Vector3& castPosition, const Vector3& castForward,
                                    const Vector3& targetPosition, int targetGID) {
  if (!character.IsInBattle()) return 0;
  return CastHandsOffSkill(RoleSnapshot(character), id, {castPosition, castForward, targetPosition, targetGID});
}
int SkillManager::CastHandsOffSkill(Fighter& character, int id, const Vector3& castPosition,
                                    const Vector3& targetPosition, int targetGID) {
  const Vector3 forward = FightMathUtils::Normalized2D(targetPosition - castPosition, character.GetForward());
  return CastHandsOffSkill(character, id, castPosition, forward, targetPosition, targetGID);
}

void SkillManager::StopHandsOffSkill(SkillData& skillData) { End(skillData, false); }
void SkillManager::FinishHandsOffSkill(SkillData& skillData) { End(skillData, true); }
void SkillManager::FinishHandsOffSkillByGID(int gid) {
  if (SkillData* skillData = Battle::GetInstance().fightBattleComponent.GetSkillDataByGID(gid)) End(*skillData, true);
}
void SkillManager::ClearAllHandsOffSkill() {
  auto& skillDatas = Battle::GetInstance().fightBattleComponent.skillDatas;
  // Ends the last cast first. Casts that the hooks start meanwhile stay.
  const auto present = skillDatas;
  for (auto skillData = present.rbegin(); skillData != present.rend(); ++skillData) End(**skillData, false);
}

// Energy

static int CostOf(const Fighter& character, const FightSkillEnergyInfo& info) {
  return RaisedBy(info.castEnergy, character.attrComponent->GetAttr(AttrType::SkillEnergyExtraCostRatio));
}
// Never below the cost of one cast.
static int CapOf(const Fighter& character, const FightSkillEnergyInfo& info) {
  return std::max(RaisedBy(info.maxEnergy, character.attrComponent->GetAttr(AttrType::SkillMaxEnergyRatio)),
                  CostOf(character, info));
}

void SkillManager::OnLearnSkill(Fighter& character, int skillID) {
  const SkillConf* conf = GetSkillConf(skillID);
  SkillComponent* component = character.skillComponent.Get();
  if (!conf || !component || conf->castEnergy <= 0 || component->GetSkillEnergyInfo(skillID)) return;
  const auto info = New<FightSkillEnergyInfo>();
  info->skillID = skillID;
  info->maxEnergy = conf->maxEnergy;
  info->castEnergy = conf->castEnergy;
  component->skillEnergyInfos.push_back(info);
}
void SkillManager::OnForgetSkill(Fighter& character, int skillID) {
  if (character.skillComponent && GetSkillConf(skillID))
    std::erase_if(character.skillComponent->skillEnergyInfos,
                  [&](const auto& info) { return info->skillID == skillID; });
}

template <class F>
static void ForEachEnergy(Fighter& character, F change) {
  if (!character.skillComponent) return;
  for (const auto& info : character.skillComponent->skillEnergyInfos) change(*info);
}
void SkillManager::CheckSkillEnergyTopLimit(Fighter& character) {
  ForEachEnergy(character, [&](auto& info) { info.curEnergy = std::min(info.curEnergy, CapOf(character, info)); });
}
void SkillManager::ModifySkillEnergy(Fighter& character, int energy) {
  ForEachEnergy(character, [&](auto& info) {
    info.curEnergy = std::clamp(Saturated(int64_t{info.curEnergy} + energy), 0, std::max(0, CapOf(character, info)));
  });
}
void SkillManager::ClearSkillEnergy(Fighter& character) {
  ForEachEnergy(character, [](auto& info) { info.curEnergy = 0; });
}
bool SkillManager::TryCostSkillEnergy(Fighter& character, int skillID) {
  FightSkillEnergyInfo* info =
      character.skillComponent ? character.skillComponent->GetSkillEnergyInfo(skillID) : nullptr;
  if (!info) return false;
  const int cost = CostOf(character, *info);
  if (info->curEnergy < cost) return false;
  info->curEnergy -= cost;
  return true;
}

// What the scripts see

// Scripts may also end a cast through its skill. It then ends as through the manager and releases what it holds.
template <bool IsFinish>
constexpr auto EndOfHandsOn = [](Skill&, Fighter& character, SkillData& cast) {
  for (const Slot slot : {Normal, Rush})
    if (character.skillComponent && *character.skillComponent.*slot == &cast) End(character, slot, IsFinish);
};
template <bool IsFinish>
constexpr auto EndOfHandsOff = [](Skill&, Battle&, SkillData& cast) {
  if (cast.isHandsOff) End(cast, IsFinish);
};

SCRIPT_CLASS(Skill, OPERATION(GetID), OPERATION(GetASPDRatio), OPERATION(OnTimelineEvent), OPERATION(OnSkillStart),
             OPERATION(OnSkillEnd), OPERATION(OnSkillEvent),
             FUNCTION("FinishCharge",
                      [](Skill&, Fighter& character, SkillData& cast) {
                        if (character.skillComponent && character.skillComponent->normalSkillData == &cast)
                          SkillManager::FinishCharge(character);
                      }),
             FUNCTION("StopHandsOn", EndOfHandsOn<false>), FUNCTION("FinishHandsOn", EndOfHandsOn<true>),
             FUNCTION("StopHandsOff", EndOfHandsOff<false>), FUNCTION("FinishHandsOff", EndOfHandsOff<true>),
             FUNCTION("GetConf", [](Skill& self) { return self.skillConf; }),
             FUNCTION("GetFilterConf", [](Skill& self) { return self.skillConf->filterConf; }),
             FUNCTION("GetConfReleaseRange", [](Skill& self) { return self.skillConf->releaseRange; }))

// Scripts may pass the cast that they mean. It is ignored, since a slot holds only one.
template <void (*End)(Fighter&)>
constexpr auto EndOfCast = [](SkillManager&, Fighter& character, SkillData*) { End(character); };

SCRIPT_CLASS(
    SkillManager, READ_ONLY(Instance), STATIC_ON_INSTANCE(GetSkillConf), STATIC_ON_INSTANCE(GetSkill),
    STATIC_ON_INSTANCE(GetReleaseRange), STATIC_ON_INSTANCE(GetSkillType),
    STATIC_ON_INSTANCE_OVERLOAD(CastNormalHandsOnSkill, bool(Fighter&, int, int)),
    FUNCTION("CastNormalHandsOnSkill",
             [](SkillManager&, Fighter& character, int skillID, const Vector3& targetPosition,
                std::optional<int> targetGID) {
               return Self::CastNormalHandsOnSkill(character, skillID, targetPosition, targetGID.value_or(0));
             }),
    STATIC_ON_INSTANCE_OVERLOAD(CastRushHandsOnSkill, bool(Fighter&, int, const Vector3&)),
    STATIC_ON_INSTANCE(FinishCharge),
    // Cancels the normal skill that the fighter casts now. `skillData` may be nil: it makes no difference.
    FUNCTION("StopNormalHandsOnSkill", EndOfCast<SkillManager::StopNormalHandsOnSkill>),
    // Does the same as StopNormalHandsOnSkill.
    FUNCTION("ClearNormalHandsOnSkill", EndOfCast<SkillManager::StopNormalHandsOnSkill>),
    // Finishes the normal skill that the fighter casts now. `skillData` may be nil: it makes no difference.
    FUNCTION("FinishNormalHandsOnSkill", EndOfCast<SkillManager::FinishNormalHandsOnSkill>),
    STATIC_ON_INSTANCE(StopNormalHandsOnSkillByType),
    // Cancels the rush that the fighter casts now. `skillData` may be nil: it makes no difference.
    FUNCTION("StopRushHandsOnSkill", EndOfCast<SkillManager::StopRushHandsOnSkill>),
    // Does the same as StopRushHandsOnSkill.
    FUNCTION("ClearRushHandsOnSkill", EndOfCast<SkillManager::StopRushHandsOnSkill>),
    // Finishes the rush that the fighter casts now. `skillData` may be nil: it makes no difference.
    FUNCTION("FinishRushHandsOnSkill", EndOfCast<SkillManager::FinishRushHandsOnSkill>),
    STATIC_ON_INSTANCE_OVERLOAD(CastHandsOffSkill,
                                int(Fighter&, int, const Vector3&, const Vector3&, const Vector3&, int)),
    STATIC_ON_INSTANCE_OVERLOAD(CastHandsOffSkill, int(Fighter&, int, const Vector3&, const Vector3&, int)),
    FUNCTION("CastHandsOffSkill",
             [](SkillManager&, Battle&, const RoleSnapshot& casterSnapshot, int id, const Vector3& castPosition,
                const Vector3& castForward, const Vector3& targetPosition, int targetGID) {
               return Self::CastHandsOffSkill(casterSnapshot, id,
                                              {castPosition, castForward, targetPosition, targetGID});
             }),
    FUNCTION("StopHandsOffSkill", [](SkillManager&, Battle&, SkillData& cast) { Self::StopHandsOffSkill(cast); }),
    FUNCTION("FinishHandsOffSkill", [](SkillManager&, Battle&, SkillData& cast) { Self::FinishHandsOffSkill(cast); }),
    // Does the same as StopHandsOffSkill.
    FUNCTION("ClearHandsOffSkill", [](SkillManager&, Battle&, SkillData& cast) { Self::StopHandsOffSkill(cast); }),
    FUNCTION("FinishHandsOffSkillByGID", [](SkillManager&, Battle&, int gid) { Self::FinishHandsOffSkillByGID(gid); }),
    FUNCTION("ClearAllHandsOffSkill", [](SkillManager&, Battle&) { Self::ClearAllHandsOffSkill(); }),
    STATIC_ON_INSTANCE(OnLearnSkill), STATIC_ON_INSTANCE(OnForgetSkill), STATIC_ON_INSTANCE(CheckSkillEnergyTopLimit),
    STATIC_ON_INSTANCE(ModifySkillEnergy), STATIC_ON_INSTANCE(ClearSkillEnergy), STATIC_ON_INSTANCE(TryCostSkillEnergy))

}  // namespace Mordane

/*
 * Starts, finishes and stops casts, and keeps the energy that skills cost. A hands-on cast sits in
 * one of two slots of its fighter's SkillComponent; a hands-off cast sits in the list of the
 * battle and works with a snapshot of its caster. Both are registered before their start hook runs
 * and removed before their stop hook runs, so that hooks see a consistent state and may cast
 * again. A start that fails is ended at once as a stop. The last part offers all this to scripts,
 * whose calls take the same paths.
 */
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

// A struct and not an alias, so that KeptState is instantiated with a type of its own and not with
// one that another map could share.
struct MadeSkills : std::unordered_map<int, Ref<Skill>> {};  // by id
static auto& Skills() { return Corvane::KeptState<MadeSkills>(); }

SkillConf* SkillManager::GetSkillConf(int id) { return SkillConfs::GetData(id); }

// Makes the Skill at its first request and returns the same object from then on, which is what
// lets handsOffCasts and the budget count over all casts. An id without a row gives null and isn't
// remembered, so it is looked up again next time.
Skill* SkillManager::GetSkill(int id) {
  if (const auto found = Skills().find(id); found != Skills().end()) return found->second.Get();
  SkillConf* conf = GetSkillConf(id);
  if (!conf) return nullptr;
  return (Skills()[id] = New<Skill>(conf)).Get();
}

// The fighter has no influence; an unknown skill has range 0.
float SkillManager::GetReleaseRange(const Fighter&, int skillID) {
  const SkillConf* conf = GetSkillConf(skillID);
  return conf ? conf->releaseRange : 0;
}

// While CommonAttackComboProtect is above 0, a RushAttack counts as a CommonAttack. The row itself
// stays as it is.
int SkillManager::GetSkillType(const Fighter& fighter, const SkillConf& conf) {
  const bool isProtected = fighter.attrComponent->GetAttr(AttrType::CommonAttackComboProtect) > 0;
  return isProtected && conf.skillType == static_cast<int>(SkillType::RushAttack)
             ? static_cast<int>(SkillType::CommonAttack)
             : conf.skillType;
}

// Hands-on casts

using Slot = Ref<SkillData> SkillComponent::*;
// Pointers to members let the same code serve both slots, and comparing them tells which slot is
// meant.
constexpr Slot Normal = &SkillComponent::normalSkillData, Rush = &SkillComponent::rushSkillData;

// The slot is cleared first, so that the hook may cast the next skill.
static void End(Fighter& fighter, SkillComponent& component, Slot slot, bool isFinish) {
  // This reference keeps the cast alive once the slot is cleared. The test of isStop makes a
  // second end harmless, for instance when the stop hook itself asks for one.
  const Ref<SkillData> cast = component.*slot;
  if (!cast || cast->isStop) return;
  component.*slot = nullptr;
  cast->isStop = true;
  // The release has two steps around the hook. ReleaseAll must stay last, because the hook still
  // works with the cast.
  cast->ReleaseForEnd();
  Guard("The end of a skill", [&] { cast->skill.result->OnStopHandsOn(fighter, *cast, isFinish); });
  cast->ReleaseAll();
}
static void End(Fighter& fighter, Slot slot, bool isFinish) {
  if (fighter.skillComponent) End(fighter, *fighter.skillComponent, slot, isFinish);
}

// Returns whether the start hook accepted the cast. A refusal before that point uses up no gid and
// calls no hook.
static bool Cast(Fighter& fighter, Slot slot, int skillID, const SkillParams& params) {
  Skill* skill = SkillManager::GetSkill(skillID);
  SkillComponent* component = fighter.skillComponent.Get();
  if (!skill || !skill->result || !component || !fighter.IsInBattle() || !fighter.attrComponent ||
      fighter.attrComponent->isDead)
    return false;
  // Rows of type Rush belong in the rush slot and all others in the normal one. A Rush row passed
  // to CastNormalHandsOnSkill compares true with false and is refused. RushAttack is another type,
  // so it goes in the normal slot.
  if ((skill->skillConf->skillType == static_cast<int>(SkillType::Rush)) != (slot == Rush)) return false;
  // A running cast isn't replaced. The caller has to stop or finish it first.
  if (component->*slot && !(component->*slot)->isStop) return false;
  // Nothing new may start while the battle is being cleared or the fighter is leaving it.
  if (!Reaction::MayBegin() || Battle::GetInstance().IsClearing() || fighter.IsLeavingBattle()) return false;

  const Ref<SkillData> cast =
      New<SkillData>(++component->lastSkillGID, *skill, fighter.CharacterID, false, FightBattleManager::GetTime());
  // The slot is filled before the hook runs, so that code called by the hook finds this cast
  // running and can't put a second one in the same slot.
  component->*slot = cast;
  const Reaction start(&skill->budget, Reaction::Start);
  // Stays false if the hook doesn't get as far as returning a value, and the cast is then ended
  // below.
  bool hasStarted = false;
  Guard("The start of a skill", [&] { hasStarted = skill->result->OnStartHandsOn(fighter, *cast, params); });
  // If the start hook has ended its own cast, the stop hook has run, and the slot may already hold another cast.
  if (!hasStarted && !cast->isStop) End(fighter, *component, slot, false);
  // True doesn't promise that the cast still runs: the hook may have ended it and still returned
  // true.
  return hasStarted;
}

// Takes place and direction from the fighter at this moment; extraSkillParams stays null.
static SkillParams ParamsOf(const Fighter& fighter, const Vector3& targetPosition, int targetGID) {
  return {fighter.GetPosition(), fighter.GetForward(), targetPosition, targetGID};
}

bool SkillManager::CastNormalHandsOnSkill(Fighter& fighter, int skillID, const SkillParams& params) {
  return Cast(fighter, Normal, skillID, params);
}
bool SkillManager::CastNormalHandsOnSkill(Fighter& fighter, int skillID, const Vector3& targetPosition, int targetGID) {
  return Cast(fighter, Normal, skillID, ParamsOf(fighter, targetPosition, targetGID));
}
// Aims at the place where the target stands now. Without a battle or a target by that gid, nothing
// is cast.
bool SkillManager::CastNormalHandsOnSkill(Fighter& fighter, int skillID, int targetGID) {
  const Fighter* target = fighter.IsInBattle() ? Battle::GetInstance().GetCharacter(targetGID) : nullptr;
  return target && Cast(fighter, Normal, skillID, ParamsOf(fighter, target->GetPosition(), targetGID));
}
bool SkillManager::CastRushHandsOnSkill(Fighter& fighter, int skillID, const SkillParams& params) {
  return Cast(fighter, Rush, skillID, params);
}
// A rush has a direction but no target, so the fighter's own place stands in as the target
// position, with gid 0.
bool SkillManager::CastRushHandsOnSkill(Fighter& fighter, int skillID, const Vector3& castForward) {
  return Cast(fighter, Rush, skillID, {fighter.GetPosition(), castForward, fighter.GetPosition(), 0});
}

// Only tells the result that the charge is released. The cast stays in its slot unless the hook
// ends it, and the reference keeps it alive in that case.
void SkillManager::FinishCharge(Fighter& fighter) {
  const Ref<SkillData> cast = fighter.skillComponent ? fighter.skillComponent->normalSkillData : nullptr;
  if (cast && !cast->isStop)
    Guard("The release of a skill", [&] { cast->skill.result->OnFinishCharge(fighter, *cast); });
}
// Stop and finish take the same path and differ only in the isFinish that the hook receives.
void SkillManager::StopNormalHandsOnSkill(Fighter& fighter) { End(fighter, Normal, false); }
// Compares the type in the row, not the one from GetSkillType: a RushAttack matches RushAttack
// here even while its fighter has combo protection.
void SkillManager::StopNormalHandsOnSkillByType(Fighter& fighter, int skillType) {
  const SkillData* cast = fighter.skillComponent ? fighter.skillComponent->normalSkillData.Get() : nullptr;
  if (cast && cast->GetConf().skillType == skillType) StopNormalHandsOnSkill(fighter);
}
void SkillManager::FinishNormalHandsOnSkill(Fighter& fighter) { End(fighter, Normal, true); }
void SkillManager::StopRushHandsOnSkill(Fighter& fighter) { End(fighter, Rush, false); }
void SkillManager::FinishRushHandsOnSkill(Fighter& fighter) { End(fighter, Rush, true); }

// Hands-off casts

static void End(SkillData& ended, bool isFinish) {
  // The list may hold the last reference to the cast, so one is taken here before the erase. No
  // fighter is needed, since the caster may be gone.
  if (ended.isStop) return;
  const Ref<SkillData> cast = &ended;
  std::erase(Battle::GetInstance().fightBattleComponent.skillDatas, cast);
  // Pairs with the increment in CastHandsOffSkill. The budget compares this count, so each cast
  // must lower it exactly once, which the test of isStop ensures.
  --cast->skill.handsOffCasts;
  cast->isStop = true;
  cast->ReleaseForEnd();
  Guard("The end of a skill", [&] { cast->skill.result->OnStopHandsOff(*cast, isFinish); });
  cast->ReleaseAll();
}

// Returns the gid of the cast, or 0 if it was refused or didn't start. These gids come from the
// counter of the battle and hands-on gids from that of the fighter, so a number alone doesn't tell
// which kind is meant.
int SkillManager::CastHandsOffSkill(const RoleSnapshot& casterSnapshot, int id, const SkillParams& params) {
  Skill* skill = GetSkill(id);
  if (!skill || !skill->result) return 0;
  Battle& battle = Battle::GetInstance();
  FightBattleComponent& fight = battle.fightBattleComponent;
  // There are no slots here, so the budget sets the limit instead. It weighs the running casts of
  // this skill, those of the whole battle and a maximum that depends on the number of characters.
  if (battle.IsClearing() || !Reaction::MayBegin() ||
      !skill->budget.HasRoom(skill->handsOffCasts, fight.skillDatas.size(),
                             MaxHandsOffCasts(battle.GetCharacterCount())))
    return 0;
  const Ref<SkillData> cast = New<SkillData>(++fight.lastSkillGID, *skill, casterSnapshot.gid, true, fight.time);
  // The hook gets the snapshot held by the cast, which lives as long as the cast does. The
  // caller's may be a temporary, as in the overload below.
  cast->casterSnapshot = casterSnapshot;
  fight.skillDatas.push_back(cast);
  ++skill->handsOffCasts;
  const Reaction start(&skill->budget, Reaction::Start);
  bool hasStarted = false;
  Guard("The start of a skill",
        [&] { hasStarted = skill->result->OnStartHandsOff(cast->casterSnapshot, *cast, params); });
  // Needs no test of isStop, unlike the hands-on case: this End takes the cast itself instead of a
  // slot, and returns at once if the hook has already ended it.
  if (!hasStarted) End(*cast, false);
  return hasStarted ? cast->gid : 0;
}
// The snapshot is taken at this call, so the fighter must be in battle now but may leave
// afterwards.
int SkillManager::CastHandsOffSkill(Fighter& fighter, int id, const Vector3& castPosition, const Vector3& castForward,
                                    const Vector3& targetPosition, int targetGID) {
  if (!fighter.IsInBattle()) return 0;
  return CastHandsOffSkill(RoleSnapshot(fighter), id, {castPosition, castForward, targetPosition, targetGID});
}
int SkillManager::CastHandsOffSkill(Fighter& fighter, int id, const Vector3& castPosition,
                                    const Vector3& targetPosition, int targetGID) {
  // Without a given direction, the cast faces from its own place towards the target position.
  const Vector3 forward = FightMathUtils::Normalized2D(targetPosition - castPosition, fighter.GetForward());
  return CastHandsOffSkill(fighter, id, castPosition, forward, targetPosition, targetGID);
}

void SkillManager::StopHandsOffSkill(SkillData& cast) { End(cast, false); }
void SkillManager::FinishHandsOffSkill(SkillData& cast) { End(cast, true); }
// Does nothing if no cast is found for the gid.
void SkillManager::FinishHandsOffSkillByGID(int gid) {
  if (SkillData* cast = Battle::GetInstance().fightBattleComponent.GetSkillDataByGID(gid)) End(*cast, true);
}
void SkillManager::ClearAllHandsOffSkill() {
  auto& skillDatas = Battle::GetInstance().fightBattleComponent.skillDatas;
  // Ends the last cast first. Casts that the hooks start meanwhile stay.
  const auto present = skillDatas;
  // Each End erases from the live list, so the loop walks the copy. If a hook ends another cast of
  // the copy, the reference keeps that one valid and End skips it later.
  for (auto cast = present.rbegin(); cast != present.rend(); ++cast) End(**cast, false);
}

// Energy

static int CostOf(const Fighter& fighter, const FightSkillEnergyInfo& info) {
  return RaisedBy(info.castEnergy, fighter.attrComponent->GetAttr(AttrType::SkillEnergyExtraCostRatio));
}
// Never below the cost of one cast.
static int CapOf(const Fighter& fighter, const FightSkillEnergyInfo& info) {
  // If the cost could rise above the cap, the skill could never gather enough. With a raised
  // maximum of 100 and a raised cost of 120, the cap is 120.
  return std::max(RaisedBy(info.maxEnergy, fighter.attrComponent->GetAttr(AttrType::SkillMaxEnergyRatio)),
                  CostOf(fighter, info));
}

void SkillManager::OnLearnSkill(Fighter& fighter, int skillID) {
  const SkillConf* conf = GetSkillConf(skillID);
  SkillComponent* component = fighter.skillComponent.Get();
  // A skill that needs no energy gets no entry. Learning a skill again keeps the entry and the
  // energy gathered in it.
  if (!conf || !component || conf->castEnergy <= 0 || component->GetSkillEnergyInfo(skillID)) return;
  // Holds the plain numbers of the row; CostOf and CapOf apply the fighter's attributes later.
  // Energy starts at 0.
  const auto info = New<FightSkillEnergyInfo>();
  info->skillID = skillID;
  info->maxEnergy = conf->maxEnergy;
  info->castEnergy = conf->castEnergy;
  component->skillEnergyInfos.push_back(info);
}
// The gathered energy is lost with the entry, so a skill learned again starts from 0.
void SkillManager::OnForgetSkill(Fighter& fighter, int skillID) {
  if (fighter.skillComponent && GetSkillConf(skillID))
    std::erase_if(fighter.skillComponent->skillEnergyInfos, [&](const auto& info) { return info->skillID == skillID; });
}

// `change` must not add or remove entries, because the loop walks the vector itself.
template <class F>
static void ForEachEnergy(Fighter& fighter, F change) {
  if (!fighter.skillComponent) return;
  for (const auto& info : fighter.skillComponent->skillEnergyInfos) change(*info);
}
// Only lowers energy. When attributes reduce the cap, energy above it stays until this or
// ModifySkillEnergy runs.
void SkillManager::CheckSkillEnergyTopLimit(Fighter& fighter) {
  ForEachEnergy(fighter, [&](auto& info) { info.curEnergy = std::min(info.curEnergy, CapOf(fighter, info)); });
}
void SkillManager::ModifySkillEnergy(Fighter& fighter, int energy) {
  ForEachEnergy(fighter, [&](auto& info) {
    // The sum is made in 64 bits, so a huge amount can't overflow. With 80 gathered and a cap of
    // 100, adding 50 gives 100 and adding -200 gives 0. The inner max keeps the upper bound from
    // falling below 0, which std::clamp requires.
    info.curEnergy = std::clamp(Saturated(int64_t{info.curEnergy} + energy), 0, std::max(0, CapOf(fighter, info)));
  });
}
void SkillManager::ClearSkillEnergy(Fighter& fighter) {
  ForEachEnergy(fighter, [](auto& info) { info.curEnergy = 0; });
}
// Pays all or nothing: at a cost of 40, energy of 100 becomes 60, while 30 is refused and stays
// 30. False also comes back for a skill without an entry, so a caller must tell free skills apart
// first. The cast functions above don't call this.
bool SkillManager::TryCostSkillEnergy(Fighter& fighter, int skillID) {
  FightSkillEnergyInfo* info = fighter.skillComponent ? fighter.skillComponent->GetSkillEnergyInfo(skillID) : nullptr;
  if (!info) return false;
  const int cost = CostOf(fighter, *info);
  if (info->curEnergy < cost) return false;
  info->curEnergy -= cost;
  return true;
}

// What the scripts see

// Scripts may also end a cast through its skill. It then ends as through the manager and releases what it holds.
template <bool IsFinish>
constexpr auto EndOfHandsOn = [](Skill&, Fighter& fighter, SkillData& cast) {
  // Looks for exactly this cast, so a script that still holds an ended one doesn't end its
  // successor in the slot.
  for (const Slot slot : {Normal, Rush})
    if (fighter.skillComponent && *fighter.skillComponent.*slot == &cast) End(fighter, slot, IsFinish);
};
template <bool IsFinish>
constexpr auto EndOfHandsOff = [](Skill&, Battle&, SkillData& cast) {
  // A hands-on cast is ignored. It was never counted in handsOffCasts, and ending it here would
  // lower that count and leave its slot filled.
  if (cast.isHandsOff) End(cast, IsFinish);
};

SCRIPT_CLASS(Skill, OPERATION(GetID), OPERATION(GetASPDRatio), OPERATION(OnTimelineEvent), OPERATION(OnSkillStart),
             OPERATION(OnSkillEnd), OPERATION(OnSkillEvent),
             FUNCTION("FinishCharge",
                      [](Skill&, Fighter& fighter, SkillData& cast) {
                        // Passes the release on only if the script means the cast that is in the
                        // normal slot now.
                        if (fighter.skillComponent && fighter.skillComponent->normalSkillData == &cast)
                          SkillManager::FinishCharge(fighter);
                      }),
             FUNCTION("StopHandsOn", EndOfHandsOn<false>), FUNCTION("FinishHandsOn", EndOfHandsOn<true>),
             FUNCTION("StopHandsOff", EndOfHandsOff<false>), FUNCTION("FinishHandsOff", EndOfHandsOff<true>),
             FUNCTION("GetConf", [](Skill& self) { return self.skillConf; }),
             FUNCTION("GetFilterConf", [](Skill& self) { return self.skillConf->filterConf; }),
             FUNCTION("GetConfReleaseRange", [](Skill& self) { return self.skillConf->releaseRange; }))

// Scripts may pass the cast that they mean. It is ignored, since a slot holds only one.
template <void (*End)(Fighter&)>
constexpr auto EndOfCast = [](SkillManager&, Fighter& fighter, SkillData*) { End(fighter); };

// Several script names share one overload set, told apart by their parameters. Functions that take
// a Battle ignore it, as the manager works on Battle::GetInstance.
SCRIPT_CLASS(
    SkillManager, READ_ONLY(Instance), STATIC_ON_INSTANCE(GetSkillConf), STATIC_ON_INSTANCE(GetSkill),
    STATIC_ON_INSTANCE(GetReleaseRange), STATIC_ON_INSTANCE(GetSkillType),
    STATIC_ON_INSTANCE_OVERLOAD(CastNormalHandsOnSkill, bool(Fighter&, int, int)),
    FUNCTION("CastNormalHandsOnSkill",
             [](SkillManager&, Fighter& fighter, int skillID, const Vector3& targetPosition,
                std::optional<int> targetGID) {
               // A nil targetGID becomes 0, which stands for no target; the cast then has only the
               // position to go by.
               return Self::CastNormalHandsOnSkill(fighter, skillID, targetPosition, targetGID.value_or(0));
             }),
    STATIC_ON_INSTANCE_OVERLOAD(CastRushHandsOnSkill, bool(Fighter&, int, const Vector3&)),
    STATIC_ON_INSTANCE(FinishCharge),
    // Cancels the normal skill that the fighter casts now. `cast` may be nil: it makes no difference.
    FUNCTION("StopNormalHandsOnSkill", EndOfCast<SkillManager::StopNormalHandsOnSkill>),
    // Does the same as StopNormalHandsOnSkill.
    FUNCTION("ClearNormalHandsOnSkill", EndOfCast<SkillManager::StopNormalHandsOnSkill>),
    // Finishes the normal skill that the fighter casts now. `cast` may be nil: it makes no difference.
    FUNCTION("FinishNormalHandsOnSkill", EndOfCast<SkillManager::FinishNormalHandsOnSkill>),
    STATIC_ON_INSTANCE(StopNormalHandsOnSkillByType),
    // Cancels the rush that the fighter casts now. `cast` may be nil: it makes no difference.
    FUNCTION("StopRushHandsOnSkill", EndOfCast<SkillManager::StopRushHandsOnSkill>),
    // Does the same as StopRushHandsOnSkill.
    FUNCTION("ClearRushHandsOnSkill", EndOfCast<SkillManager::StopRushHandsOnSkill>),
    // Finishes the rush that the fighter casts now. `cast` may be nil: it makes no difference.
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

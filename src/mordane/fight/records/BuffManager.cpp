#include "mordane/fight/records/BuffManager.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/fight/battle/AttrComponent.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/Budget.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/records/BuffComponent.h"
#include "mordane/fight/records/FightGlobalConf.h"
#include "mordane/fight/records/MDynamicBuff.h"
#include "mordane/foundation/ConfigRows.h"

namespace Mordane {

using BuffConfs = ConfigRows<BuffConf, "table_buff", RowZero::NeverExists>;

namespace {

// Groups with a rule of their own.
constexpr int EndureImmunityGroups[] = {2, 5};  // refused by a carrier with Endure
constexpr int BlessKnockbackGroup = 8;          // refused by a carrier with NoRepelled

// One behaviour for each buff id and level; plain buffs have level 0. They stay for the whole process.
struct Behaviours {
  std::map<std::pair<int, int>, Ref<BuffBehaviour>> all;
  std::map<std::pair<int, int>, Ref<MDynamicBuffConf>> dynamicConfs;
};
Behaviours& Cache() { return Corvane::KeptState<Behaviours>(); }

BuffBehaviour* GetBehaviour(BuffConf& conf, int level) {
  const std::pair key{conf.id, conf.isDynamicBuff ? level : 0};
  if (const auto found = Cache().all.find(key); found != Cache().all.end()) return found->second.Get();
  Ref<BuffBehaviour> behaviour;
  if (!conf.isDynamicBuff)
    behaviour = New<Buff>(&conf);
  else if (MDynamicBuffConf* dynamicConf = BuffManager::GetDynamicBuffConf(conf.id, level))
    behaviour = New<MDynamicBuff>(&conf, dynamicConf);
  else
    return nullptr;
  return (Cache().all[key] = behaviour).Get();
}

using Records = std::vector<Ref<BuffData>>;
Records& RecordsOf(BuffComponent& component, bool isDynamic) {
  return isDynamic ? component.dynamicBuffDatas : component.buffDatas;
}

bool HasEnded(const Ref<BuffData>& buff) { return buff->isStop; }

// Whether the fighter may get one more of these buffs.
bool HasRoom(Records& records, BuffBehaviour& behaviour) {
  Reaction::CountWork(std::ssize(records) / 4);
  size_t own = 0, all = 0;
  for (const Ref<BuffData>& buff : records) {
    if (buff->isStop) continue;
    ++all;
    own += &buff->behaviour == &behaviour;
  }
  // Buffs that give each other to many fighters end by the thousand in a tick, and each new one would look at them all.
  if (records.size() > all + 100) std::erase_if(records, HasEnded);
  return behaviour.budget.HasRoom(own, all, MaxBuffsOfFighter);
}

// Calls `use` for each live record, newest first, plain ones before dynamic ones, until it returns false. `use` may add
// and end buffs.
template <class F>
void ForEachLive(Fighter& fighter, F use) {
  if (!fighter.buffComponent) return;
  for (const bool isDynamic : {false, true}) {
    const Records present = RecordsOf(*fighter.buffComponent, isDynamic);
    Reaction::CountWork(std::ssize(present) / 4);
    for (const Ref<BuffData>& buff : std::views::reverse(present))
      if (!buff->isStop && !use(*buff)) return;
  }
}

// Applies the buff's replaceType. False if an older application keeps it out or was stacked instead.
bool CheckReplace(Fighter& fighter, const BuffConf& conf, const BuffParams& params) {
  const Records& records = RecordsOf(*fighter.buffComponent, conf.isDynamicBuff);
  const auto found = std::find_if(records.begin(), records.end(), [&](const Ref<BuffData>& buff) {
    return !buff->isStop && buff->GetBuffID() == conf.id;
  });
  if (found == records.end()) return true;
  const Ref<BuffData> older = *found;
  switch (static_cast<BuffReplaceType>(conf.replaceType)) {
    case BuffReplaceType::BanAdd: return false;
    case BuffReplaceType::Stack:
      Guard("The stacking of a buff",
            [&] { older->behaviour.Stack(*older, std::max(1, params.GetStackCount()), params); });
      return false;
    case BuffReplaceType::Replace: BuffManager::StopBuff(*older); return true;
    default: return true;
  }
}

// Applies the relations of its group to those of the carrier's buffs. False if one of these keeps it out.
bool CheckGroups(Fighter& fighter, int groupID) {
  const List<int>* relations = FightGlobalConfManager::GetBuffGroupRelation(groupID);
  bool isAdmitted = true;
  if (relations)
    ForEachLive(fighter, [&](BuffData& buff) {
      const int group = buff.GetBuffConf().groupID;
      if (group <= 0 || static_cast<size_t>(group) > relations->size()) return true;
      const auto relation = static_cast<BuffGroupRelationType>((*relations)[group - 1]);
      if (relation == BuffGroupRelationType::Replace) BuffManager::StopBuff(buff);
      return isAdmitted = relation != BuffGroupRelationType::BanAdd;
    });
  return isAdmitted;
}

bool IsAdmitted(const Fighter& fighter, const BuffConf& conf) {
  const AttrComponent* attr = fighter.attrComponent.Get();
  if (!attr || (conf.isDeadRemove && attr->isDead)) return false;
  const auto has = [&](AttrType type) { return attr->attrs[type] > 0; };
  if (conf.isDebuff && has(AttrType::NoDebuff)) return false;
  if (conf.groupID == BlessKnockbackGroup && has(AttrType::NoRepelled)) return false;
  if (std::ranges::count(EndureImmunityGroups, conf.groupID) && has(AttrType::Endure)) return false;
  if (conf.unitTypes != 0 && !attr->TestUnitTypes(conf.unitTypes)) return false;
  return FightBattleManager::TestPourDixMille(conf.addProbability, false);
}

BuffParams ParamsOf(const Fighter& fighter) {
  BuffParams params;
  params.position = params.targetPosition = fighter.GetPosition();
  params.forward = fighter.GetForward();
  return params;
}

void DropEnded(BuffComponent& component) {
  std::erase_if(component.buffDatas, HasEnded);
  std::erase_if(component.dynamicBuffDatas, HasEnded);
}
void ScheduleCleanUp(BuffComponent& component) {
  if (!component.cleanUp->IsTimerRunning(&component))
    component.cleanUp->After(&component, 0, [&component] { DropEnded(component); });
}

void End(BuffData& ended, bool isFinish) {
  if (ended.isStop) return;
  const Ref<BuffData> buff = &ended;  // the hooks may remove it from its list
  buff->isStop = true;
  buff->isFinish = isFinish;
  Guard("The end of a buff", [&] { buff->behaviour.End(*buff); });
  buff->ReleaseAll();
  if (BuffComponent* component = buff->carrier.buffComponent.Get()) ScheduleCleanUp(*component);
}

}  // namespace

BuffConf* BuffManager::GetBuffConf(int id) { return BuffConfs::GetData(id); }
MDynamicBuffConf* BuffManager::GetDynamicBuffConf(int id, int level) {
  if (id == 0 || level <= 0) return nullptr;
  if (const auto found = Cache().dynamicConfs.find({id, level}); found != Cache().dynamicConfs.end())
    return found->second.Get();
  const auto conf = New<MDynamicBuffConf>();
  conf->buffLevel = level;
  bool isFilled = false;
  Guard("table_buff_dynamic", [&] {
    ConfigMgr::GetInstance().GetConfigData("table_buff_dynamic", id, *conf);
    isFilled = true;
  });
  if (isFilled && conf->buffID == 0) return nullptr;
  // A row that the scripts can't fill counts as missing, and is not requested again.
  return (Cache().dynamicConfs[{id, level}] = isFilled ? conf.Get() : nullptr).Get();
}

int BuffManager::AddBuff(Fighter& fighter, int id, int level, const RoleSnapshot& casterSnapshot,
                         const BuffParams& buffParams) {
  BuffComponent* component = fighter.buffComponent.Get();
  if (id == 0 || !component || component->refusesBuffs || !fighter.IsInBattle() || fighter.IsLeavingBattle() ||
      fighter.IsDestroyed())
    return 0;
  BuffConf* conf = Reaction::MayBegin() && !Battle::GetInstance().IsClearing() ? GetBuffConf(id) : nullptr;
  if (!conf) return 0;
  if (!IsAdmitted(fighter, *conf) || !CheckReplace(fighter, *conf, buffParams) || !CheckGroups(fighter, conf->groupID))
    return 0;
  BuffBehaviour* behaviour = GetBehaviour(*conf, level);
  if (!behaviour || component->refusesBuffs || !fighter.IsInBattle()) return 0;
  Records& records = RecordsOf(*component, conf->isDynamicBuff);
  if (!HasRoom(records, *behaviour)) return 0;

  const Ref<BuffData> buff = New<BuffData>(fighter, ++component->lastBuffGID, *behaviour, casterSnapshot, buffParams,
                                           FightBattleManager::GetTime());
  records.push_back(buff);
  const Reaction start(&behaviour->budget, Reaction::Start);
  bool hasStarted = false;
  Guard("The start of a buff", [&] { hasStarted = behaviour->Start(*buff); });
  if (!hasStarted) StopBuff(*buff);
  if (buff->isStop) return 0;
  Guard("The start of a buff", [&] { behaviour->AfterStart(*buff); });
  return buff->gid;
}

int BuffManager::AddBuff(Fighter& fighter, int id, int level) {
  return AddBuff(fighter, id, level, RoleSnapshot(fighter), ParamsOf(fighter));
}
int BuffManager::AddBuff(Fighter& fighter, int id, int level, int extraParams) {
  BuffParams params;
  params.extraIntParams = extraParams;
  return AddBuff(fighter, id, level, RoleSnapshot(fighter), params);
}
int BuffManager::AddBuff(Fighter& fighter, int id, const RoleSnapshot& casterSnapshot, int level) {
  return AddBuff(fighter, id, level, casterSnapshot, ParamsOf(fighter));
}
void BuffManager::AddBuffs(Fighter& fighter, const List<int>& ids) { AddBuffs(fighter, ids, ParamsOf(fighter)); }
void BuffManager::AddBuffs(Fighter& fighter, const List<int>& ids, const BuffParams& buffParams) {
  if (!ids.empty()) AddBuffs(fighter, ids, RoleSnapshot(fighter), buffParams);
}
void BuffManager::AddBuffs(Fighter& fighter, const List<int>& ids, const RoleSnapshot& casterSnapshot,
                           const BuffParams& buffParams) {
  for (const int id : ids) AddBuff(fighter, id, 1, casterSnapshot, buffParams);
}

void BuffManager::StopBuff(BuffData& buff) { End(buff, false); }
void BuffManager::FinishBuff(BuffData& buff) { End(buff, true); }

void BuffManager::RemoveBuffByGID(Fighter& fighter, int gid) {
  ForEachLive(fighter, [&](BuffData& buff) {
    if (buff.gid != gid) return true;
    StopBuff(buff);
    return false;
  });
}
void BuffManager::RemoveBuffByID(Fighter& fighter, int id, bool isOnce) {
  ForEachLive(fighter, [&](BuffData& buff) {
    if (buff.GetBuffID() != id) return true;
    StopBuff(buff);
    return !isOnce;
  });
}
void BuffManager::RemoveBuffByIDs(Fighter& fighter, const List<int>& ids, bool isOnce) {
  for (const int id : ids) RemoveBuffByID(fighter, id, isOnce);
}
void BuffManager::RemoveAllDebuffs(Fighter& fighter) {
  ForEachLive(fighter, [&](BuffData& buff) {
    if (buff.GetBuffConf().isDebuff) StopBuff(buff);
    return true;
  });
}
void BuffManager::OnDead(Fighter& fighter, int) {
  ForEachLive(fighter, [&](BuffData& buff) {
    if (buff.GetBuffConf().isDeadRemove) StopBuff(buff);
    return true;
  });
}

void BuffManager::ClearAllBuffs(Fighter& fighter) {
  BuffComponent* component = fighter.buffComponent.Get();
  if (!component) return;
  component->refusesBuffs = true;
  // A callback may let new buffs in. They stay.
  ForEachLive(fighter, [](BuffData& buff) {
    StopBuff(buff);
    return true;
  });
  DropEnded(*component);
  component->cleanUp->ReleaseAll();
}

int BuffManager::GetDebuffCount(const Fighter& fighter) {
  int count = 0;
  ForEachLive(const_cast<Fighter&>(fighter), [&](const BuffData& buff) {
    count += buff.GetBuffConf().isDebuff;
    return true;
  });
  return count;
}

void BuffManager::ResetStartTimeBuff(BuffData& buff) {
  buff.startTime = FightBattleManager::GetTime();
  buff.behaviour.ResetTimer(buff);
}
void BuffManager::InitSetStackCountBuff(BuffData& buff, int stackCount, int stackMaxCount) {
  buff.stackCount = stackCount;
  buff.stackMaxCount = stackMaxCount;
}
void BuffManager::ChangeStackCountBuff(BuffData& buff, int stackCount, int stackMaxCount, bool isResetStartTime) {
  if (buff.isStop) return;  // its carrier may be gone
  if (isResetStartTime) ResetStartTimeBuff(buff);
  InitSetStackCountBuff(buff, stackCount, stackMaxCount);
  buff.behaviour.RefreshDisplayInfo(buff);
}

// Scripts have two names for each of these, one for dynamic buffs.
template <void (*End)(BuffData&)>
constexpr auto EndOfBuff = [](BuffManager&, Fighter&, BuffData& buff) { End(buff); };

SCRIPT_CLASS(
    BuffManager, READ_ONLY(Instance), STATIC_ON_INSTANCE(GetBuffConf), STATIC_ON_INSTANCE(GetDynamicBuffConf),
    STATIC_ON_INSTANCE_OVERLOAD(AddBuff, int(Fighter&, int, int, int)),
    FUNCTION("AddBuff", [](BuffManager&, Fighter& fighter, int id,
                           std::optional<int> level) { return Self::AddBuff(fighter, id, level.value_or(1)); }),
    FUNCTION("AddBuff",
             [](BuffManager&, Fighter& fighter, int id, int level, const RoleSnapshot& caster, BuffParams* params) {
               return params ? Self::AddBuff(fighter, id, level, caster, *params)
                             : Self::AddBuff(fighter, id, caster, level);
             }),
    FUNCTION("AddBuff",
             [](BuffManager&, Fighter& fighter, int id, const RoleSnapshot& caster, BuffParams* params) {
               return params ? Self::AddBuff(fighter, id, 1, caster, *params) : Self::AddBuff(fighter, id, caster);
             }),
    STATIC_ON_INSTANCE_OVERLOAD(AddBuffs, void(Fighter&, const List<int>&)),
    STATIC_ON_INSTANCE_OVERLOAD(AddBuffs, void(Fighter&, const List<int>&, const BuffParams&)),
    STATIC_ON_INSTANCE_OVERLOAD(AddBuffs, void(Fighter&, const List<int>&, const RoleSnapshot&, const BuffParams&)),
    FUNCTION("StopBuff", EndOfBuff<BuffManager::StopBuff>), FUNCTION("FinishBuff", EndOfBuff<BuffManager::FinishBuff>),
    FUNCTION("StopDynamicBuff", EndOfBuff<BuffManager::StopBuff>),
    FUNCTION("FinishDynamicBuff", EndOfBuff<BuffManager::FinishBuff>), STATIC_ON_INSTANCE(RemoveBuffByGID),
    STATIC_ON_INSTANCE(RemoveBuffByID), STATIC_ON_INSTANCE(RemoveBuffByIDs), STATIC_ON_INSTANCE(RemoveAllDebuffs),
    STATIC_ON_INSTANCE(OnDead), STATIC_ON_INSTANCE(ClearAllBuffs), STATIC_ON_INSTANCE(GetDebuffCount),
    STATIC_ON_INSTANCE(InitSetStackCountBuff),
    FUNCTION("ResetStartTimeBuff", [](BuffManager&, Fighter&, BuffData& buff) { Self::ResetStartTimeBuff(buff); }),
    FUNCTION("ChangeStackCountBuff",
             [](BuffManager&, Fighter&, BuffData& buff, int count, int maxCount, bool isResetStartTime) {
               Self::ChangeStackCountBuff(buff, count, maxCount, isResetStartTime);
             }))

}  // namespace Mordane

#include "mordane/fight/records/Buff.h"

#include "mordane/characters/Fighter.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/fight/battle/AttrComponent.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/math/FightMathUtils.h"
#include "mordane/presentation/TimelineData.h"

namespace Mordane {

BuffData::BuffData(Fighter& itsCarrier, int itsGid, BuffBehaviour& itsBuff, const RoleSnapshot& caster,
                   BuffParams params, int64_t now)
    : FightRecord(&itsBuff.budget),
      carrier(itsCarrier),
      gid(itsGid),
      behaviour(itsBuff),
      casterSnapshot(caster),
      buffParams(std::move(params)),
      startTime(now) {}
const BuffConf& BuffData::GetBuffConf() const { return *behaviour.buffConf; }
int BuffData::GetBuffID() const { return GetBuffConf().id; }
Fighter* BuffData::GetCaster() const { return Battle::GetInstance().GetCharacter(casterSnapshot.gid); }
int BuffData::GetAttr(AttrType type) const { return carrier.attrComponent->GetAttr(type); }

void BuffData::Fire(const FightEffectList& effects, const RoleSnapshot& caster, const Vector3& position,
                    const Vector3& forward, const Vector3& targetPosition, Fighter* target,
                    const Vector3& extraRangeRatio) const {
  FightEffectManager::TriggerEffects(effects, {.casterSnapshot = caster,
                                               .castPosition = position,
                                               .castForward = forward,
                                               .targetPosition = targetPosition,
                                               .target = target,
                                               .damageSourceType = DamageSourceType::Buff,
                                               .buffID = GetBuffID(),
                                               .extraRangeRatio = extraRangeRatio});
}
void BuffData::Fire(const FightEffectList& effects, const RoleSnapshot& caster, const Fighter& from,
                    Fighter& target) const {
  const Vector3 forward = FightMathUtils::Normalized2D(target.GetPosition() - from.GetPosition(), from.GetForward());
  Fire(effects, caster, from.GetPosition(), forward, target.GetPosition(), &target);
}

bool BuffBehaviour::Start(BuffData& buff) {
  if (buffConf->expID != 0) {
    const Fighter& carrier = buff.carrier;
    TimelineData& data = TimelineData::Create(buff.GetCasterGID(), carrier.GetPosition(), carrier.GetForward(),
                                              carrier.GetPosition(), carrier.CharacterID);
    buff.Play(this, buffConf->expID, data, {}, {.isPersistent = true});
  }
  ResetTimer(buff);
  return StartResults(buff);
}

void BuffBehaviour::End(BuffData& buff) {
  // The timeline of a buff that ends normally leaves its loop and plays out.
  buff.StopTimeline(this, 0, buff.isFinish ? FightRecord::End::RunOut : FightRecord::End::Stop);
  buff.Release(this);
  EndResults(buff);
  buff.ReleaseAll();
  RefreshDisplayInfo(buff);
  AfterEnd(buff);
}

void BuffBehaviour::ArmFinish(BuffData& buff, int ms) {
  buff.After(this, ms, [&buff] { BuffManager::FinishBuff(buff); });
}

void BuffBehaviour::RefreshDisplayInfo(BuffData& buff) {
  if (IsNeedDisplay() && buff.carrier.buffComponent) buff.carrier.buffComponent->NotifyBuffDisplayChange(buff);
}

Buff::Buff(Ref<BuffConf> conf)
    : BuffBehaviour(std::move(conf)),
      results(BuffResults::MakeAll(buffConf->resultConfs)),
      finishEffects(FightEffectManager::CreateEffects(buffConf->finishEffectConfs)),
      finishCasterEffects(FightEffectManager::CreateEffects(buffConf->finishCasterEffectConfs)) {}

bool Buff::StartResults(BuffData& buff) {
  for (const auto& result : results) {
    for (const auto& trigger : result->triggers)
      if (!trigger->OnStart(buff) || buff.isStop) return false;
    if (!result->OnStart(buff) || buff.isStop) return false;
  }
  return true;
}
void Buff::AfterStart(BuffData& buff) {
  // Any trigger may fire here, and that may be the end of the buff.
  for (const auto& result : results) {
    for (const auto& trigger : result->triggers)
      if (!buff.isStop) trigger->OnAfterStart(buff);
    if (!buff.isStop) result->OnAfterStart(buff);
  }
  RefreshDisplayInfo(buff);
}
void Buff::Stack(BuffData& buff, int stackCount, const BuffParams& newBuffParams) {
  for (const auto& result : results)
    if (!buff.isStop) result->OnStack(buff, stackCount, newBuffParams);
}
void Buff::ResetTimer(BuffData& buff) {
  const int64_t end = buff.startTime + buffConf->totalTime;
  if (buffConf->totalTime < 1)
    buff.StopTimer(this);
  else
    ArmFinish(buff, static_cast<int>(std::max<int64_t>(1, end - FightBattleManager::GetTime())));
}
void Buff::EndResults(BuffData& buff) {
  for (const auto& result : results) result->Stop(buff);
  for (const auto& result : results) result->Clear(buff);
}
void Buff::AfterEnd(BuffData& buff) {
  if (!buff.isFinish || !buff.carrier.IsInBattle()) return;
  const Vector3 position = buff.carrier.GetPosition(), forward = buff.carrier.GetForward();
  if (!finishEffects.empty()) buff.Fire(finishEffects, RoleSnapshot(buff.carrier), position, forward, position);
  buff.Fire(finishCasterEffects, buff.casterSnapshot, position, forward, position);
}

BuffComponent::BuffComponent(Fighter& owner) : CharacterComponent(ComponentType, owner), cleanUp(New<FightRecord>()) {}

bool BuffComponent::IsExistBuffGroup(int groupID) const {
  const auto isInGroup = [&](const Ref<BuffData>& buffData) {
    return !buffData->isStop && buffData->GetBuffConf().groupID == groupID;
  };
  return std::any_of(buffDatas.begin(), buffDatas.end(), isInGroup) ||
         std::any_of(dynamicBuffDatas.begin(), dynamicBuffDatas.end(), isInGroup);
}

static Ref<BuffDisplayInfo> DisplayInfoOf(const BuffData& buffData) {
  const auto info = New<BuffDisplayInfo>();
  info->gid = buffData.gid;
  if (!buffData.isStop) {
    info->iconID = buffData.GetBuffConf().iconID;
    info->curStackCount = buffData.stackCount;
  }
  return info;
}

std::vector<Ref<BuffDisplayInfo>> BuffComponent::GetBuffDisplayInfos() const {
  std::vector<Ref<BuffDisplayInfo>> infos;
  for (const auto* list : {&buffDatas, &dynamicBuffDatas})
    for (const auto& buffData : *list)
      if (!buffData->isStop && buffData->behaviour.IsNeedDisplay()) infos.push_back(DisplayInfoOf(*buffData));
  return infos;
}

void BuffComponent::SetBuffDisplayChangedFunction(std::function<void(BuffDisplayInfo*)> function) {
  onBuffDisplayChanged = std::move(function);
}
void BuffComponent::SetBurnCountDoubledFunction(std::function<void(int)> function) {
  onBurnCountDoubled = std::move(function);
}
void BuffComponent::NotifyBuffDisplayChange(const BuffData& buffData) {
  if (const auto function = onBuffDisplayChanged)
    Guard("The script's callback for a buff", [&] { function(DisplayInfoOf(buffData).Get()); });
}
void BuffComponent::NotifyBurnCountDoubled(const BuffData& buffData) {
  if (const auto function = onBurnCountDoubled)
    Guard("The script's callback for a burn", [&] { function(buffData.gid); });
}
void BuffComponent::Destroy() { onBuffDisplayChanged = nullptr, onBurnCountDoubled = nullptr; }

SCRIPT_CLASS(BuffData, COMPUTED("GID", [](BuffData& self) { return self.gid; }),
             COMPUTED("IsStop", [](BuffData& self) { return self.isStop; }))
SCRIPT_CLASS(BuffComponent, OPERATION(IsExistBuffGroup), OPERATION(GetBuffDisplayInfos),
             OPERATION(SetBuffDisplayChangedFunction), OPERATION(SetBurnCountDoubledFunction),
             OPERATION(NotifyBuffDisplayChange), OPERATION(NotifyBurnCountDoubled),
             // Returns a gid that no buff of this fighter will get.
             FUNCTION("GenerateBuffGID", [](BuffComponent& self) { return ++self.lastBuffGID; }),
             FUNCTION("GetBuffDatas", [](BuffComponent& self) { return self.buffDatas; }),
             FUNCTION("GetDynamicBuffDatas", [](BuffComponent& self) { return self.dynamicBuffDatas; }),
             // True while no buff can be added.
             FUNCTION("IsClearing", [](BuffComponent& self) { return self.refusesBuffs; }),
             // True refuses all buffs until it is set to false.
             FUNCTION("SetClearing", [](BuffComponent& self, bool refuses) { self.refusesBuffs = refuses; }))

}  // namespace Mordane

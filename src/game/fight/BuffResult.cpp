#include "fight/BuffResult.h"

#include "fight/AttrComponent.h"

namespace Mordane {

void BuffTriggerBase::Fire(Character& entity, BuffData& buffData) {
  if (!buffData.isStop) result.OnTrigger(entity, buffData);
}

bool BuffResultBase::Start(Character& entity, BuffData& buffData) {
  for (const auto& trigger : triggers)
    if (!trigger->OnStart(entity, buffData)) return false;
  return OnStart(entity, buffData);
}
void BuffResultBase::AfterStart(Character& entity, BuffData& buffData) {
  for (const auto& trigger : triggers) {
    trigger->OnAfterStart(entity, buffData);
    if (buffData.isStop) return;  // it fired, and that was the end of the buff
  }
  OnAfterStart(entity, buffData);
}
void BuffResultBase::Stop(Character& entity, BuffData& buffData, bool isFinish) {
  for (const auto& trigger : triggers)
    isFinish ? trigger->OnFinish(entity, buffData) : trigger->OnStop(entity, buffData);
  isFinish ? OnFinish(entity, buffData) : OnStop(entity, buffData);
}
void BuffResultBase::Clear(Character& entity, BuffData& buffData) {
  for (const auto& trigger : triggers) {
    buffData.Release(trigger.get());
    trigger->OnClear(entity, buffData);
  }
  buffData.Release(this);
  OnClear(entity, buffData);
}

Buff::Buff(Ref<BuffConf> conf)
    : BuffBehaviour(std::move(conf)),
      results(BuffResults::MakeAll(buffConf->resultConfs)),
      finishEffects(FightEffectManager::CreateEffects(buffConf->finishEffectConfs)),
      finishCasterEffects(FightEffectManager::CreateEffects(buffConf->finishCasterEffectConfs)) {}

bool Buff::StartResults(Character& entity, BuffData& buffData) {
  for (const auto& result : results)
    if (!result->Start(entity, buffData) || buffData.isStop) return false;
  return true;
}
void Buff::AfterStart(Character& entity, BuffData& buffData) {
  for (const auto& result : results) {
    result->AfterStart(entity, buffData);
    if (buffData.isStop) break;
  }
  RefreshDisplayInfo(entity, buffData);
}
void Buff::Stack(Character& entity, BuffData& buffData, int stackCount, const BuffParams& newBuffParams) {
  for (const auto& result : results)
    if (!buffData.isStop) result->OnStack(entity, buffData, stackCount, newBuffParams);
}
void Buff::ResetTimer(Character& entity, BuffData& buffData) {
  const int64_t end = buffData.startTime + buffConf->totalTime;
  if (buffConf->totalTime < 1)
    buffData.StopTimer(this);
  else
    ArmFinish(entity, buffData,
              static_cast<int>(std::max<int64_t>(1, end - FightBattleManager::GetTime(*entity.GetBattle()))));
}
void Buff::EndResults(Character& entity, BuffData& buffData, bool isFinish) {
  for (const auto& result : results) result->Stop(entity, buffData, isFinish);
  for (const auto& result : results) result->Clear(entity, buffData);
}

void Buff::AfterEnd(Character& entity, BuffData& buffData, bool isFinish) {
  Battle* battle = entity.GetBattle();
  if (!isFinish || !battle || (finishEffects.empty() && finishCasterEffects.empty())) return;
  const RoleSnapshot carrier(entity);
  const auto fire = [&](const FightEffectList& effects, const RoleSnapshot& caster) {
    FightEffectManager::TriggerEffects(*battle, effects,
                                       FightEffectParams{.casterSnapshot = caster,
                                                         .castPosition = entity.GetPosition(),
                                                         .castForward = entity.GetForward(),
                                                         .targetPosition = entity.GetPosition(),
                                                         .damageSourceType = DamageSourceType::Buff});
  };
  fire(finishEffects, carrier);
  fire(finishCasterEffects, buffData.casterSnapshot);
}

}  // namespace Mordane

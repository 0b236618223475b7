#include "fight/MDynamicBuff.h"

namespace Mordane {

void MDynamicBuffTriggerBase::Fire(Character& entity, BuffData& buffData) {
  if (!buffData.isStop) result.OnTrigger(entity, buffData);
}

bool MDynamicBuffResultBase::Start(Character& entity, BuffData& buffData) {
  if (!OnStart(entity, buffData) || buffData.isStop) return false;
  for (const auto& trigger : triggers)
    if (!trigger->OnStart(entity, buffData) || buffData.isStop) return false;
  return true;
}
void MDynamicBuffResultBase::Stop(Character& entity, BuffData& buffData, bool isFinish) {
  for (const auto& trigger : triggers) {
    buffData.Release(trigger.get());
    trigger->OnStop(entity, buffData, isFinish);
  }
  buffData.Release(this);
  OnStop(entity, buffData, isFinish);
}

MDynamicBuff::MDynamicBuff(Ref<BuffConf> conf, Ref<MDynamicBuffConf> dynamicConf)
    : BuffBehaviour(std::move(conf)),
      buffDynamicConf(std::move(dynamicConf)),
      results(MDynamicBuffResults::MakeAll(*this, buffDynamicConf->resultConfs)) {}

bool MDynamicBuff::StartResults(Character& entity, BuffData& buffData) {
  for (const auto& result : results)
    if (!result->Start(entity, buffData)) return false;
  return true;
}
void MDynamicBuff::AfterStart(Character& entity, BuffData& buffData) {
  for (const auto& result : results)
    if (!result->OnAfterStart(entity, buffData) || buffData.isStop) return;
  RefreshDisplayInfo(entity, buffData);
}
void MDynamicBuff::Stack(Character& entity, BuffData& buffData, int stackCount, const BuffParams& newBuffParams) {
  if (!results.empty()) results[0]->OnStack(entity, buffData, stackCount, newBuffParams);
}
void MDynamicBuff::ResetTimer(Character& entity, BuffData& buffData) {
  if (buffConf->totalTime > 0)
    ArmFinish(entity, buffData, buffConf->totalTime);
  else
    buffData.StopTimer(this);
}
void MDynamicBuff::ChangeStackCount(Character& entity, BuffData& buffData, int stackCount, bool isResetTimer) {
  buffData.stackCount = stackCount;
  if (isResetTimer) ResetTimer(entity, buffData);
  RefreshDisplayInfo(entity, buffData);
}
void MDynamicBuff::EndResults(Character& entity, BuffData& buffData, bool isFinish) {
  for (const auto& result : results) result->Stop(entity, buffData, isFinish);
}

}  // namespace Mordane

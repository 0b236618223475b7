#include "mordane/fight/records/Buff.h"

#include "mordane/characters/Fighter.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/records/BuffComponent.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/presentation/TimelineData.h"

namespace Mordane {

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

}  // namespace Mordane

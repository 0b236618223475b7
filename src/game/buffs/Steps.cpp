#include "buffs/Steps.h"

#include "fight/AttrManager.h"
#include "fight/FightMathUtils.h"
#include "presentation/TimelineManager.h"

namespace Mordane {

Character* FindDeadTarget(const TargetColumns& conf, DamageManager::Results results) {
  for (const DamageResult& result : results)
    if (AttrManager::IsDead(*result.target) && AcceptsTarget(conf, *result.target)) return result.target;
  return nullptr;
}

void HoldAttrs(BuffData& buff, const void* owner, const List<int>& pairs, int count) {
  AttrDeltas attrs;
  for (size_t i = 1; i < pairs.size() && count != 0; i += 2)
    attrs.push_back({static_cast<AttrType>(pairs[i - 1]), Saturated(int64_t{pairs[i]} * count)});
  buff.HoldAttrs(owner, buff.carrier, std::move(attrs));
}
bool HoldStacks(BuffData& buff, const void* owner, const List<int>& pairs, int count) {
  // Stored first: the change may raise the very event that has brought us here.
  int& held = buff.State<int>(&pairs);
  const int added = count - std::exchange(held, count);
  if (added != 0) HoldAttrs(buff, owner, pairs, added);
  return added != 0;
}

int StackCounter::Start(BuffData& buff, int itsMaxCount) {
  maxCount = itsMaxCount;
  count = FightMathUtils::Clamp(buff.buffParams.extraStackCount + 1, 1, maxCount);
  BuffManager::InitSetStackCountBuff(buff, count, maxCount);
  return count;
}
int StackCounter::Add(BuffData& buff, int more) {
  const int old = count;
  count = FightMathUtils::Clamp(Saturated(int64_t{old} + more), 1, maxCount);
  const int added = count - old;
  BuffManager::ChangeStackCountBuff(buff, count, maxCount, true);
  return added;
}
int StackCounter::Take(BuffData& buff) {
  BuffManager::ChangeStackCountBuff(buff, --count, maxCount, false);
  return count;
}

void FireEffects(const FightEffectList& effects, const RoleSnapshot& caster, const Vector3& position,
                 const Vector3& forward, const Vector3& targetPosition, Character* target) {
  FightEffectManager::TriggerEffects(Battle::GetInstance(), effects,
                                     FightEffectParams{.casterSnapshot = caster,
                                                       .castPosition = position,
                                                       .castForward = forward,
                                                       .targetPosition = targetPosition,
                                                       .target = target,
                                                       .damageSourceType = DamageSourceType::Buff});
}
void FireEffects(const FightEffectList& effects, const RoleSnapshot& caster, const Character& from, Character& target) {
  const Vector3 forward = FightMathUtils::Normalized2D(target.GetPosition() - from.GetPosition(), from.GetForward());
  FireEffects(effects, caster, from.GetPosition(), forward, target.GetPosition(), &target);
}

bool Hurt(const BuffData& buff, int commonValue, int realValue, int hudColorType) {
  const DamageParams params{.damagePosition = buff.carrier.GetPosition(),
                            .damageForward = buff.carrier.GetForward(),
                            .damageSourceType = DamageSourceType::Buff};
  return DamageManager::OnSingleDamage(Battle::GetInstance(), buff.casterSnapshot, buff.carrier,
                                       DamageResultType::Common, false, commonValue, realValue, params, true,
                                       hudColorType);
}

TimelineData& CreateTimelineData(const BuffData& buff) {
  return FightBattleManager::CreateTimelineData(buff.carrier.CharacterID, buff.carrier.GetPosition(),
                                                buff.carrier.GetForward());
}
void PlayOnce(const BuffData& buff, int expID) {
  if (expID != 0) TimelineManager::PlayTimeline(expID, CreateTimelineData(buff));
}

}  // namespace Mordane

#include "fight/Buff.h"

#include "engine/Log.h"
#include "engine/ScriptClass.h"

namespace Mordane {

BuffData::BuffData(int itsGid, BuffBehaviour& itsBuff, const RoleSnapshot& caster, BuffParams params, int64_t now)
    : gid(itsGid), buff(itsBuff), casterSnapshot(caster), buffParams(std::move(params)), startTime(now) {}
const BuffConf& BuffData::GetBuffConf() const { return *buff.buffConf; }

bool BuffBehaviour::Start(Character& entity, BuffData& buffData) {
  if (buffConf->expID != 0) {
    TimelineData& data = FightBattleManager::CreateTimelineData(
        buffData.GetCasterGID(), entity.GetPosition(), entity.GetForward(), entity.GetPosition(), entity.CharacterID);
    buffData.Play(this, buffConf->expID, data, {}, {.isPersistent = true});
  }
  ResetTimer(entity, buffData);
  return StartResults(entity, buffData);
}

void BuffBehaviour::End(Character& entity, BuffData& buffData, bool isFinish) {
  // The timeline of a buff that ends normally leaves its loop and plays out.
  buffData.StopTimeline(this, 0, isFinish ? FightRecord::End::RunOut : FightRecord::End::Stop);
  buffData.Release(this);
  EndResults(entity, buffData, isFinish);
  buffData.ReleaseAll();
  RefreshDisplayInfo(entity, buffData);
  AfterEnd(entity, buffData, isFinish);
}

void BuffBehaviour::ArmFinish(Character& entity, BuffData& buffData, int ms) {
  buffData.After(this, ms, [&entity, &buffData] { BuffManager::FinishBuff(entity, buffData); });
}

void BuffBehaviour::RefreshDisplayInfo(Character& entity, BuffData& buffData) {
  if (IsNeedDisplay() && entity.buffComponent) entity.buffComponent->NotifyBuffDisplayChange(buffData);
}

BuffComponent::BuffComponent(Character& owner)
    : CharacterComponent(ComponentType, owner), cleanUp(New<FightRecord>()) {}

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
      if (!buffData->isStop && buffData->buff.IsNeedDisplay()) infos.push_back(DisplayInfoOf(*buffData));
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
    Guard("A script told of a buff", [&] { function(DisplayInfoOf(buffData).Get()); });
}
void BuffComponent::NotifyBurnCountDoubled(const BuffData& buffData) {
  if (const auto function = onBurnCountDoubled) Guard("A script told of a burn", [&] { function(buffData.gid); });
}
void BuffComponent::Destroy() { onBuffDisplayChanged = nullptr, onBurnCountDoubled = nullptr; }

SCRIPT_CLASS(BuffData, COMPUTED("GID", [](BuffData& self) { return self.gid; }),
             COMPUTED("IsStop", [](BuffData& self) { return self.isStop; }))
SCRIPT_CLASS(BuffComponent, OPERATION(IsExistBuffGroup), OPERATION(GetBuffDisplayInfos),
             OPERATION(SetBuffDisplayChangedFunction), OPERATION(SetBurnCountDoubledFunction),
             FUNCTION("IsClearing", [](BuffComponent& self) { return self.isClearing; }),
             FUNCTION("SetClearing", [](BuffComponent& self, bool isClearing) { self.isClearing = isClearing; }))

}  // namespace Mordane

#include "mordane/fight/records/BuffComponent.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/fight/records/Buff.h"

namespace Mordane {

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

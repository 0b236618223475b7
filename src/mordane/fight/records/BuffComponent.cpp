#include "mordane/fight/records/BuffComponent.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/fight/records/Buff.h"

namespace Mordane {

BuffComponent::BuffComponent(Fighter& owner) : CharacterComponent(ComponentType, owner), cleanUp(New<FightRecord>()) {}

bool BuffComponent::IsExistBuffGroup(int groupID) const {
  const auto isInGroup = [&](const Ref<BuffData>& buff) {
    return !buff->isStop && buff->GetBuffConf().groupID == groupID;
  };
  return std::any_of(buffDatas.begin(), buffDatas.end(), isInGroup) ||
         std::any_of(dynamicBuffDatas.begin(), dynamicBuffDatas.end(), isInGroup);
}

static Ref<BuffDisplayInfo> DisplayInfoOf(const BuffData& buff) {
  const auto info = New<BuffDisplayInfo>();
  info->gid = buff.gid;
  if (!buff.isStop) {
    info->iconID = buff.GetBuffConf().iconID;
    info->curStackCount = buff.stackCount;
  }
  return info;
}

std::vector<Ref<BuffDisplayInfo>> BuffComponent::GetBuffDisplayInfos() const {
  std::vector<Ref<BuffDisplayInfo>> infos;
  for (const auto* list : {&buffDatas, &dynamicBuffDatas})
    for (const auto& buff : *list)
      if (!buff->isStop && buff->behaviour.IsNeedDisplay()) infos.push_back(DisplayInfoOf(*buff));
  return infos;
}

void BuffComponent::SetBuffDisplayChangedFunction(std::function<void(BuffDisplayInfo*)> function) {
  onBuffDisplayChanged = std::move(function);
}
void BuffComponent::SetBurnCountDoubledFunction(std::function<void(int)> function) {
  onBurnCountDoubled = std::move(function);
}
void BuffComponent::NotifyBuffDisplayChange(const BuffData& buff) {
  if (const auto function = onBuffDisplayChanged)
    Guard("The script's callback for a buff", [&] { function(DisplayInfoOf(buff).Get()); });
}
void BuffComponent::NotifyBurnCountDoubled(const BuffData& buff) {
  if (const auto function = onBurnCountDoubled) Guard("The script's callback for a burn", [&] { function(buff.gid); });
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

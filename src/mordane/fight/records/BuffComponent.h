#pragma once
#include "mordane/characters/CharacterComponent.h"

namespace Mordane {

struct BuffData;
class FightRecord;

// What the scripts show of a buff.
struct BuffDisplayInfo : Counted {
  int gid = 0;
  std::string iconID;
  int curStackCount = 0;  // 0 for a buff that ended
};
DESCRIBE(BuffDisplayInfo, gid, iconID, curStackCount)

// The buffs that a fighter carries.
class BuffComponent final : public CharacterComponent {
 public:
  static constexpr int ComponentType = static_cast<int>(CharacterComponentType::Buff);
  explicit BuffComponent(Fighter& owner);

  std::vector<Ref<BuffData>> buffDatas;  // in order of adding; ended ones leave at the next tick
  std::vector<Ref<BuffData>> dynamicBuffDatas;
  int lastBuffGID = 0;
  bool refusesBuffs = false;  // set by ClearAllBuffs; while set, no buff can be added
  Ref<FightRecord> cleanUp;   // holds the timer that drops ended buffs

  bool IsExistBuffGroup(int groupID) const;
  std::vector<Ref<BuffDisplayInfo>> GetBuffDisplayInfos() const;  // of all buffs with an icon
  // Calls the function when a buff with an icon begins, changes its stacks or ends.
  void SetBuffDisplayChangedFunction(std::function<void(BuffDisplayInfo*)> function);
  // Calls the function with the gid of a burn whose stacks were doubled.
  void SetBurnCountDoubledFunction(std::function<void(int)> function);
  void NotifyBuffDisplayChange(const BuffData& buff);  // calls the function of SetBuffDisplayChangedFunction
  void NotifyBurnCountDoubled(const BuffData& buff);   // calls the function of SetBurnCountDoubledFunction

  void Destroy() override;

 private:
  std::function<void(BuffDisplayInfo*)> onBuffDisplayChanged;
  std::function<void(int)> onBurnCountDoubled;
};
DESCRIBE_CLASS(BuffComponent)

}  // namespace Mordane

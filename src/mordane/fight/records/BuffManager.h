#pragma once
#include "mordane/foundation/Singleton.h"

// All that a file needs in order to add buffs. Their parameters stand in BuffData.h, what a buff is in Buff.h.
namespace Mordane {

struct BuffConf;
struct BuffData;
struct BuffParams;
class Fighter;
struct MDynamicBuffConf;
class RoleSnapshot;

// Adds buffs to fighters and removes them. AddBuff returns the gid of the buff, which is unique on its carrier, or 0 if
// the buff was refused or only stacked an older one. `id` is a row of table_buff.
class BuffManager : public Corvane::Singleton<BuffManager> {
 public:
  static BuffConf* GetBuffConf(int id);
  static MDynamicBuffConf* GetDynamicBuffConf(int id, int level);  // null for a level without a row

  // Adds a buff as if the carrier had cast it. The level is 1 if it is left out.
  static int AddBuff(Fighter& fighter, int id, int level = 1);
  // Adds a buff as if the carrier had cast it, with BuffParams::extraIntParams.
  static int AddBuff(Fighter& fighter, int id, int level, int extraParams);
  static int AddBuff(Fighter& fighter, int id, const RoleSnapshot& casterSnapshot, int level = 1);
  static int AddBuff(Fighter& fighter, int id, int level, const RoleSnapshot& casterSnapshot,
                     const BuffParams& buffParams);
  static void AddBuffs(Fighter& fighter, const List<int>& ids);
  static void AddBuffs(Fighter& fighter, const List<int>& ids, const BuffParams& buffParams);
  static void AddBuffs(Fighter& fighter, const List<int>& ids, const RoleSnapshot& casterSnapshot,
                       const BuffParams& buffParams);

  static void StopBuff(BuffData& buff);    // cancels it, without its end effects
  static void FinishBuff(BuffData& buff);  // ends it normally, with its end effects

  static void RemoveBuffByGID(Fighter& fighter, int gid);
  static void RemoveBuffByID(Fighter& fighter, int id, bool isOnce);  // with `isOnce`, only the newest one
  static void RemoveBuffByIDs(Fighter& fighter, const List<int>& ids, bool isOnce);  // the same for each id
  static void RemoveAllDebuffs(Fighter& fighter);
  static void OnDead(Fighter& fighter, int casterGID);  // removes the buffs whose row has isDeadRemove
  // Ends all buffs. The fighter takes no new ones, not even if it leaves the battle and comes back, until the scripts
  // call BuffComponent::SetClearing with false.
  static void ClearAllBuffs(Fighter& fighter);
  static int GetDebuffCount(const Fighter& fighter);

  static void ResetStartTimeBuff(BuffData& buff);                                        // its time starts again
  static void InitSetStackCountBuff(BuffData& buff, int stackCount, int stackMaxCount);  // does not refresh the display
  static void ChangeStackCountBuff(BuffData& buff, int stackCount, int stackMaxCount, bool isResetStartTime);
};
DESCRIBE_CLASS(BuffManager)

}  // namespace Mordane

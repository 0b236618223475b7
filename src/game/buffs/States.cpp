#include "buffs/BuffFrame.h"

// Buffs that put their carrier into a special state, or hurt it while they last.
namespace Mordane {

// Each burn hurts once for each stack, and uses one up.
struct BuffResultConfNormalBurn : BuffResultConfOf<112> {
  int stackMaxCount = 0;
  int triggerInterval = 0;  // milliseconds between two burns
  int hpCost = 0;           // for each stack
  int burnExpID = 0;        // timeline of each burn
  int hudColorType = 0;     // of the numbers
};
DESCRIBE(BuffResultConfNormalBurn, stackMaxCount, triggerInterval, hpCost, burnExpID, hudColorType)
struct BuffResultNormalBurn final : BuffResultOf<BuffResultConfNormalBurn> {
  using BuffResultOf::BuffResultOf;
  void OnTrigger(BuffData& buff) override {
    if (buff.IsWaiting(this)) return;
    buff.State<StackCounter>(this).Start(buff, conf.stackMaxCount);
    buff.Every(this, conf.triggerInterval, conf.triggerInterval, [this, &buff] { Burn(buff); });
  }
  void OnStack(BuffData& buff, int stackCount, const BuffParams&) override {
    buff.State<StackCounter>(this).Add(buff, stackCount);
  }
  void Burn(BuffData& buff) const {
    StackCounter& stacks = buff.State<StackCounter>(this);
    PlayOnce(buff, conf.burnExpID);
    Hurt(buff, std::max(1, Saturated(int64_t{conf.hpCost} * stacks.GetCount())), 0, conf.hudColorType);
    if (!buff.isStop && stacks.Take(buff) <= 0) BuffManager::StopBuff(buff);
  }
};

extern const Rows StateBuffs = {
    BuffResults::RowOf<BuffResultNormalBurn>(),
};

}  // namespace Mordane

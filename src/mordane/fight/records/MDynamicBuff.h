#pragma once
#include "mordane/fight/records/Buff.h"

namespace Mordane {

// A row of table_buff_dynamic: what a buff does at one level.
struct MDynamicBuffConf : Counted {
  BuffID buffID;      // row of table_buff
  int buffLevel = 0;  // already set when the scripts are asked to fill the row, so that they pick that level
  List<Ref<MDynamicBuffResultConf>> resultConfs;  // what it does
};
DESCRIBE(MDynamicBuffConf, buffID, buffLevel, resultConfs)

// The behaviour of one buff at one level. In a plain buff triggers start before their result, and all results stop
// before the first is cleared. Here a result starts first, and is cleared before the next one stops. Rows of games rely
// on both orders. Only the first result is told of a stack.
class MDynamicBuff final : public BuffBehaviour {
 public:
  MDynamicBuff(Ref<BuffConf> conf, Ref<MDynamicBuffConf> dynamicConf);
  const Ref<MDynamicBuffConf> buffDynamicConf;

  void AfterStart(BuffData& buff) override;
  void Stack(BuffData& buff, int stackCount, const BuffParams& newBuffParams) override;
  void ResetTimer(BuffData& buff) override;  // the full time again, from now

 private:
  bool StartResults(BuffData& buff) override;
  void EndResults(BuffData& buff) override;

  std::vector<std::unique_ptr<BuffResultBase>> results;
};

}  // namespace Mordane

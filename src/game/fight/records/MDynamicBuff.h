#pragma once
#include "fight/records/BuffResult.h"

namespace Mordane {

// Configuration of the results and triggers of dynamic buffs; each kind has a subclass with its columns.
struct MDynamicBuffTriggerConf : Counted {
  int triggerType = 0;
};
DESCRIBE(MDynamicBuffTriggerConf, triggerType)
struct MDynamicBuffResultConf : Counted {
  int resultType = 0;
  List<Ref<MDynamicBuffTriggerConf>> triggerConfs;
};
DESCRIBE(MDynamicBuffResultConf, resultType, triggerConfs)
template <int Kind, class... Columns>
using MDynamicBuffResultConfOf = ConfOf<MDynamicBuffResultConf, &MDynamicBuffResultConf::resultType, Kind, Columns...>;
template <int Kind, class... Columns>
using MDynamicBuffTriggerConfOf =
    ConfOf<MDynamicBuffTriggerConf, &MDynamicBuffTriggerConf::triggerType, Kind, Columns...>;

// A row of table_buff_dynamic: what a buff does at one level.
struct MDynamicBuffConf : Counted {
  BuffID buffID;
  int buffLevel = 0;  // set before the row is requested, so that the scripts pick the row of that level
  List<Ref<MDynamicBuffResultConf>> resultConfs;
};
DESCRIBE(MDynamicBuffConf, buffID, buffLevel, resultConfs)

// Dynamic buffs have numbers and columns of their own for their kinds, but the same base classes for what these do.
using MDynamicBuffTriggers =
    Family<BuffTriggerBase, MDynamicBuffTriggerConf, &MDynamicBuffTriggerConf::triggerType, BuffResultBase&>;
using MDynamicBuffResults = Family<BuffResultBase, MDynamicBuffResultConf, &MDynamicBuffResultConf::resultType>;

// The behaviour of one buff at one level. Results start before their triggers. Only the first result is told of a
// stack.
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

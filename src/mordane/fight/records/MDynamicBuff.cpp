/*
 * Passes the life of a buff on to its results in list order; a start that fails or stops the buff
 * ends the walk at once.
 */
#include "mordane/fight/records/MDynamicBuff.h"

namespace Mordane {

MDynamicBuff::MDynamicBuff(Ref<BuffConf> conf, Ref<MDynamicBuffConf> dynamicConf)
    : BuffBehaviour(std::move(conf)),
      buffDynamicConf(std::move(dynamicConf)),
      results(MDynamicBuffResults::MakeAll(buffDynamicConf->resultConfs)) {}

bool MDynamicBuff::StartResults(BuffData& buff) {
  for (const auto& result : results) {
    // A hook may stop the buff and still return true, so isStop is tested after each call.
    if (!result->OnStart(buff) || buff.isStop) return false;
    for (const auto& trigger : result->triggers)
      if (!trigger->OnStart(buff) || buff.isStop) return false;
  }
  return true;
}
void MDynamicBuff::AfterStart(BuffData& buff) {
  for (const auto& result : results) {
    result->OnAfterStart(buff);
    if (buff.isStop) return;
  }
  RefreshDisplayInfo(buff);
}
void MDynamicBuff::Stack(BuffData& buff, int stackCount, const BuffParams& newBuffParams) {
  if (!results.empty()) results[0]->OnStack(buff, stackCount, newBuffParams);
}
void MDynamicBuff::ResetTimer(BuffData& buff) {
  // A totalTime of 0 or less sets no end, and a timer armed earlier is stopped.
  if (buffConf->totalTime > 0)
    ArmFinish(buff, buffConf->totalTime);
  else
    buff.StopTimer(this);
}
void MDynamicBuff::EndResults(BuffData& buff) {
  for (const auto& result : results) {
    result->Stop(buff);
    result->Clear(buff);
  }
}

}  // namespace Mordane

#include "mordane/fight/records/FightGlobalConf.h"

#include "mordane/engine/Log.h"
#include "mordane/foundation/ConfigMgr.h"

namespace Mordane {

const FightGlobalConf& FightGlobalConfManager::GetGlobalConf() {
  auto& globalConf = Corvane::KeptState<Ref<FightGlobalConf>>();
  if (!globalConf) {
    globalConf = New<FightGlobalConf>();
    Guard("table_fightglobal", [&] { ConfigMgr::GetInstance().GetConfigData("table_fightglobal", 0, *globalConf); });
  }
  return *globalConf;
}

const List<int>* FightGlobalConfManager::GetBuffGroupRelation(int groupID) {
  const auto& relations = GetGlobalConf().buffGroupRelations;
  return groupID > 0 && static_cast<size_t>(groupID) <= relations.size() ? &relations[groupID - 1] : nullptr;
}

}  // namespace Mordane

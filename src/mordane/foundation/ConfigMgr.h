#pragma once
#include "mordane/engine/script/ScriptValue.h"
#include "mordane/foundation/Singleton.h"

namespace Mordane {

// Gives access to the tables of the game, which the scripts load and keep.
class ConfigMgr : public Corvane::Singleton<ConfigMgr> {
 public:
  // Fills `row` with row `id` of a table, by a call of the scripts' function "ConfigMgrGetDataByCS". The id of `row`
  // stays 0 if they have no such row. Throws if there is no such function, or for a wrong value in the row.
  void GetConfigData(const std::string& configName, int id, Counted& row);

 private:
  ScriptValue luaConfigGetDataFunc;
};
DESCRIBE_CLASS(ConfigMgr)

}  // namespace Mordane

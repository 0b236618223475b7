#pragma once
#include "engine/script/ScriptValue.h"
#include "foundation/Singleton.h"

namespace Mordane {

// Gives access to the tables of the game, which the scripts load and keep.
class ConfigMgr : public Corvane::Singleton<ConfigMgr> {
 public:
  // Lets the scripts fill `row` with row `id` of a table; its id stays 0 if they have none. Throws a logic_error before
  // the scripts have defined "ConfigMgrGetDataByCS", and for a wrong value a ScriptError that names table, row and
  // field.
  void GetConfigData(const std::string& configName, int id, Counted& row);

 private:
  ScriptValue luaConfigGetDataFunc;
};
DESCRIBE_CLASS(ConfigMgr)

}  // namespace Mordane

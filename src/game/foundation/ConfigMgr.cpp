#include "foundation/ConfigMgr.h"

#include "engine/script/ScriptClass.h"
#include "engine/script/ScriptState.h"

namespace Mordane {

void ConfigMgr::GetConfigData(const std::string& configName, int id, Counted& row) {
  if (!luaConfigGetDataFunc && ScriptState::Current())
    luaConfigGetDataFunc = ScriptState::Current()->Global("ConfigMgrGetDataByCS");
  if (!luaConfigGetDataFunc)
    throw std::logic_error(fmt::format("{} {}: the scripts have no ConfigMgrGetDataByCS", configName, id));
  try {
    luaConfigGetDataFunc.Call(configName, id, row);
  } catch (const ScriptError& error) {
    throw ScriptError(fmt::format("{} {}: {}", configName, id, error.what()));
  }
}

SCRIPT_CLASS(ConfigMgr, READ_ONLY(Instance), OPERATION(GetConfigData), FUNCTION("UnLoad", [](Self&) {}))

}  // namespace Mordane

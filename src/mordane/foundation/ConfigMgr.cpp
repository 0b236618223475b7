/*
 * Has a script function fill table rows, and puts the table's name and the row's id into script
 * errors, for ConfigRows to log.
 */
#include "mordane/foundation/ConfigMgr.h"

#include "mordane/engine/script/ScriptClass.h"
#include "mordane/engine/script/ScriptState.h"

namespace Mordane {

void ConfigMgr::GetConfigData(const std::string& configName, int id, Counted& row) {
  if (!luaConfigGetDataFunc && ScriptState::Current())
    luaConfigGetDataFunc = ScriptState::Current()->Global("ConfigMgrGetDataByCS");
  // ConfigRows catches only ScriptError, so this one passes through it and no row is kept as
  // missing.
  if (!luaConfigGetDataFunc)
    throw std::logic_error(
        fmt::format("{} {}: the scripts have no ConfigMgrGetDataByCS, which rows.lua has", configName, id));
  try {
    luaConfigGetDataFunc.Call(configName, id, row);
  } catch (const ScriptError& error) {
    const std::string place = fmt::format("{} {}", configName, id), message = error.what();
    // Without a traceback, find gives npos and substr keeps the whole message.
    const std::string reason = message.substr(0, message.find("\nstack traceback:"));
    // If the scripts themselves name the wrong row, with its file, a traceback adds nothing.
    throw ScriptError(reason.find(place) != reason.npos ? reason : place + ": " + message);
  }
}

SCRIPT_CLASS(ConfigMgr, READ_ONLY(Instance), OPERATION(GetConfigData), FUNCTION("UnLoad", [](Self&) {}))

}  // namespace Mordane

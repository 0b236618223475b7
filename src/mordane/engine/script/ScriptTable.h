#pragma once
#include <optional>

#include "mordane/engine/script/ScriptValue.h"

// Whole numbers in a table that a script passes to be changed. Both functions throw a ValueError if it is not a table.
namespace Mordane::Engine {

int GetEntry(const ScriptValue& table, int key);                             // 0 if there is no entry
void SetEntry(const ScriptValue& table, int key, std::optional<int> value);  // nullopt removes the entry

}  // namespace Mordane::Engine

#pragma once
#include <optional>

#include "engine/script/ScriptValue.h"

// Whole numbers in a table that a script has handed over to be changed. Both throw a ValueError for anything but a
// table.
namespace engine {

int GetEntry(const ScriptValue& table, int key);                             // 0 when it has none
void SetEntry(const ScriptValue& table, int key, std::optional<int> value);  // none removes the entry

}  // namespace engine

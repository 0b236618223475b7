#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace Mordane {

// Finds keys that stand twice between the same braces of a Lua or JSON text, such as two rows with one number: both
// languages keep the last and say nothing. Each message begins with the line. Keys are equal if they are written alike;
// those that call a function are left out.
std::vector<std::string> FindRepeatedKeys(std::string_view text, bool isJson);

}  // namespace Mordane

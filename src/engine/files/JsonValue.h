#pragma once
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

// JSON whose shape is not one of our records: what services send and answer. Objects keep the order of their keys.
// Only sources include <nlohmann/json.hpp>, which is slow to compile.
namespace engine {

using Json = nlohmann::ordered_json;

// Null for a text that is no JSON, is nested deeper than 200 levels, or has an object of more than 10,000 keys or more
// than 500,000 values in all: whatever a peer sends is read in bounded stack, time and memory.
Json ParseJson(std::string_view text);

// Compact UTF-8. Bytes that are no UTF-8 become U+FFFD.
std::string DumpJson(const Json& value);
// The same with everything outside ASCII's printable range escaped.
std::string DumpAsciiJson(const Json& value);

// Null when the key is missing or `object` is none.
const Json& FieldOf(const Json& object, std::string_view key);

}  // namespace engine

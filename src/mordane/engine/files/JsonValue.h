#pragma once
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

// JSON that is none of our records: the requests and answers of services. Objects keep the order of their keys. Only
// sources include <nlohmann/json.hpp>, which is slow to compile.
namespace Mordane::Engine {

using Json = nlohmann::ordered_json;

// Takes time by the length of the text. Throws a ValueError that names the place of a mistake, or for a text that is
// nested deeper than 500 levels.
Json ParseJsonOrThrow(std::string_view text);
// Returns null for a text that is not JSON, is nested deeper than 200 levels, or has an object of more than 10,000 keys
// or more than 500,000 values in all: whatever a peer sends is read in bounded stack, time and memory.
Json ParseJson(std::string_view text);

// Compact UTF-8. Invalid bytes become U+FFFD.
std::string DumpJson(const Json& value);
// The same, with everything but printable ASCII escaped.
std::string DumpAsciiJson(const Json& value);

// Null if the key is missing or `object` is not an object.
const Json& FieldOf(const Json& object, std::string_view key);

}  // namespace Mordane::Engine

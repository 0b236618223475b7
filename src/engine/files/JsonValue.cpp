#include "engine/files/JsonValue.h"

#include <nlohmann/json.hpp>

namespace engine {

// Limits depth, keys and values: copying and writing a value recurse, each new key is compared with all earlier ones,
// and a value takes many times the memory of its text.
static bool IsBounded(std::string_view text) {
  constexpr size_t deepest = 200;
  constexpr int mostKeys = 10'000, mostValues = 500'000;
  int values = 0;
  std::vector<int> keys;  // how many keys each open object or list has
  bool inText = false;
  for (size_t i = 0; i < text.size(); ++i) {
    const char c = text[i];
    if (c == '"')
      inText = !inText;
    else if (inText)
      i += c == '\\';
    else if (c == '{' || c == '[')
      keys.push_back(0);
    else if (keys.empty())
      continue;
    else if (c == '}' || c == ']')
      keys.pop_back();
    else if (c == ':' && ++keys.back() > mostKeys)
      return false;
    values += !inText && (c == ',' || c == '{' || c == '[');
    if (keys.size() > deepest || values > mostValues) return false;
  }
  return true;
}

Json ParseJson(std::string_view text) {
  if (!IsBounded(text)) return nullptr;
  Json value = Json::parse(text, nullptr, false);
  if (value.is_discarded()) return nullptr;
  return value;
}

std::string DumpJson(const Json& value) { return value.dump(-1, ' ', false, Json::error_handler_t::replace); }
std::string DumpAsciiJson(const Json& value) { return value.dump(-1, ' ', true, Json::error_handler_t::replace); }

const Json& FieldOf(const Json& object, std::string_view key) {
  static const Json none;
  const auto found = object.find(std::string(key));
  return found == object.end() ? none : *found;
}

}  // namespace engine

/*
 * Reads one field of a reply as the wanted type. A branch returns when the value fits and
 * otherwise falls through to the common throw at the end.
 */
#include "mordane/sdk/bridge/SafeDictionary.h"

#include <nlohmann/json.hpp>

#include "mordane/engine/Strings.h"

namespace Mordane {

template <class T>
T SafeDictionary::GetValue(const Json& dictionary, std::string_view key) {
  const Json& value = FieldOf(dictionary, key);
  if (value.is_null()) return T();
  if constexpr (std::is_same_v<T, Json>) {
    if (value.is_object()) return value;
  } else if constexpr (std::is_same_v<T, bool>) {
    if (value.is_boolean()) return value.get<T>();
  } else if constexpr (std::is_same_v<T, std::string>) {
    if (value.is_string()) return value.get<T>();
  } else if constexpr (std::is_arithmetic_v<T>) {
    // Numbers go through their text, so 3, 3.0 and "3" all give the int 3, while 3.5 keeps its
    // fraction.
    std::string text = value.is_string() ? value.get<std::string>() : DumpJson(value);
    if (value.is_number_float() && text.ends_with(".0")) text.resize(text.size() - 2);
    if (const auto number = ToNumber<T>(text)) return *number;
  } else {
    // An empty array passes. A single element that is no text fails the whole field.
    if (value.is_array() && std::ranges::all_of(value, &Json::is_string)) return value.get<T>();
  }
  throw ValueError(fmt::format("\"{}\" of the reply has the wrong type: {}", key, value.type_name()));
}

// The template is defined only here, so a further T needs its own line or does not link.
template int SafeDictionary::GetValue(const Json&, std::string_view);
template int64_t SafeDictionary::GetValue(const Json&, std::string_view);
template double SafeDictionary::GetValue(const Json&, std::string_view);
template bool SafeDictionary::GetValue(const Json&, std::string_view);
template std::string SafeDictionary::GetValue(const Json&, std::string_view);
template std::vector<std::string> SafeDictionary::GetValue(const Json&, std::string_view);
template Json SafeDictionary::GetValue(const Json&, std::string_view);

}  // namespace Mordane

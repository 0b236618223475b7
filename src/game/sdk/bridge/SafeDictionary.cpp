#include "sdk/bridge/SafeDictionary.h"

#include <charconv>
#include <nlohmann/json.hpp>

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
    std::string text = value.is_string() ? value.get<std::string>() : DumpJson(value);
    if (value.is_number_float() && text.ends_with(".0")) text.resize(text.size() - 2);
    T number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error == std::errc() && end == text.data() + text.size()) return number;
  } else {
    if (value.is_array() && std::ranges::all_of(value, &Json::is_string)) return value.get<T>();
  }
  throw ValueError(fmt::format("\"{}\" of the reply holds an unfit {}", key, value.type_name()));
}

template int SafeDictionary::GetValue(const Json&, std::string_view);
template int64_t SafeDictionary::GetValue(const Json&, std::string_view);
template double SafeDictionary::GetValue(const Json&, std::string_view);
template bool SafeDictionary::GetValue(const Json&, std::string_view);
template std::string SafeDictionary::GetValue(const Json&, std::string_view);
template std::vector<std::string> SafeDictionary::GetValue(const Json&, std::string_view);
template Json SafeDictionary::GetValue(const Json&, std::string_view);

static bool NamesSecret(std::string_view text) {
  const auto isSame = [](unsigned char given, char lower) { return std::tolower(given) == lower; };
  for (const std::string_view word : {"token", "secret", "password", "mackey"})
    if (!std::ranges::search(text, word, isSame).empty()) return true;
  return false;
}

static void Mask(Json& value) {
  if (!value.is_structured()) return;
  for (auto field = value.begin(); field != value.end(); ++field) {
    if (value.is_object() && NamesSecret(field.key()))
      *field = "***";
    else
      Mask(*field);
  }
}

std::string MaskSecrets(std::string_view json) {
  if (!NamesSecret(json)) return std::string(json);
  Json value = ParseJson(json);
  if (!value.is_structured()) return "***";
  Mask(value);
  return DumpJson(value);
}

}  // namespace Mordane

#pragma once
#include <charconv>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Texts are bytes here: only ASCII letters have a case, and only ASCII counts as white space.
namespace Mordane::Engine {

inline constexpr std::string_view WhiteSpace = " \t\r\n\v\f";

std::string_view Trim(std::string_view text);
std::string ToLower(std::string_view text);
// Replaces every `part`, which must not be empty.
std::string Replace(std::string_view text, std::string_view part, std::string_view by);
std::string Join(const std::vector<std::string>& texts, std::string_view separator = ",");

// Returns nullopt unless the whole text is a number that fits into a T.
template <class T>
std::optional<T> ToNumber(std::string_view text) {
  T number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

}  // namespace Mordane::Engine

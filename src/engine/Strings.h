#pragma once
#include <charconv>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Texts as bytes: only ASCII has a case or counts as white space.
namespace engine {

inline constexpr std::string_view WhiteSpace = " \t\r\n\v\f";

std::string_view Trim(std::string_view text);
std::string ToLower(std::string_view text);
// Every `part`, which is not empty.
std::string Replace(std::string_view text, std::string_view part, std::string_view by);
std::string Join(const std::vector<std::string>& texts, std::string_view separator = ",");

// None unless all of the text is a number that fits into a T.
template <class T>
std::optional<T> ToNumber(std::string_view text) {
  T number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

}  // namespace engine

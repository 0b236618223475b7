#include "mordane/foundation/Version.h"

#include <charconv>

namespace Mordane {

std::string_view WithoutByteOrderMark(std::string_view text) {
  constexpr std::string_view mark = "\xEF\xBB\xBF";
  return text.substr(text.starts_with(mark) ? mark.size() : 0);
}

std::optional<Version> Version::Parse(std::string_view text) {
  text = WithoutByteOrderMark(text);
  constexpr std::string_view space = " \t\r\n";
  const size_t first = text.find_first_not_of(space);
  if (first == text.npos) return {};
  text = text.substr(first, text.find_last_not_of(space) + 1 - first);

  Version version;
  int32_t* const numbers[] = {&version.Major, &version.Minor, &version.Build, &version.Revision};
  for (size_t count = 0; count < std::size(numbers);) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), *numbers[count]);
    if (error != std::errc() || *numbers[count] < 0) return {};
    ++count;
    text.remove_prefix(static_cast<size_t>(end - text.data()));
    if (text.empty()) return count >= 2 ? std::optional(version) : std::nullopt;
    if (text.front() != '.') return {};
    text.remove_prefix(1);
  }
  return {};
}

std::string Version::ToString() const {
  std::string text;
  for (const int32_t number : {Major, Minor, Build, Revision}) {
    if (number < 0) break;
    text += (text.empty() ? "" : ".") + std::to_string(number);
  }
  return text;
}

}  // namespace Mordane

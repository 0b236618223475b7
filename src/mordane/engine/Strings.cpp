#include "mordane/engine/Strings.h"

namespace Mordane::Engine {

std::string_view Trim(std::string_view text) {
  text.remove_prefix(std::min(text.find_first_not_of(WhiteSpace), text.size()));
  return text.substr(0, text.find_last_not_of(WhiteSpace) + 1);
}

std::string ToLower(std::string_view text) {
  std::string lower(text);
  for (char& c : lower)
    if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
  return lower;
}

std::string Replace(std::string_view text, std::string_view part, std::string_view by) {
  std::string replaced;
  for (size_t at; (at = text.find(part)) != text.npos; text.remove_prefix(at + part.size()))
    replaced.append(text.substr(0, at)).append(by);
  return replaced.append(text);
}

std::string Join(const std::vector<std::string>& texts, std::string_view separator) {
  return fmt::to_string(fmt::join(texts, separator));
}

}  // namespace Mordane::Engine

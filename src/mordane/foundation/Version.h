#pragma once
#include <compare>

#include "mordane/foundation/Modules.h"

namespace Mordane {

// A version such as 1.4.12. Missing numbers are -1.
struct Version {
  int32_t Major = -1, Minor = -1, Build = -1, Revision = -1;

  // Accepts two to four numbers joined by points, with white space around them; nullopt for any other text.
  static std::optional<Version> Parse(std::string_view text);
  std::string ToString() const;
  auto operator<=>(const Version&) const = default;
};
DESCRIBE(Version, Major, Minor, Build, Revision)

// Removes the byte order mark with which some editors begin a text file.
std::string_view WithoutByteOrderMark(std::string_view text);

}  // namespace Mordane

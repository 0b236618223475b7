#pragma once
#include <compare>

#include "Mordane.h"

namespace Mordane {

// "1.4.12". Numbers that the text does not give are -1.
struct Version {
  int32_t Major = -1, Minor = -1, Build = -1, Revision = -1;

  // Two to four numbers joined by points, space around them allowed; nothing for any other text.
  static std::optional<Version> Parse(std::string_view text);
  std::string ToString() const;
  auto operator<=>(const Version&) const = default;
};
DESCRIBE(Version, Major, Minor, Build, Revision)

// Some editors begin a text file with one.
std::string_view WithoutByteOrderMark(std::string_view text);

}  // namespace Mordane

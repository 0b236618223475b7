#pragma once
#include <algorithm>
#include <cstddef>

namespace Mordane {

// A text that is an argument of a template.
template <size_t Size>
struct FixedText {
  char text[Size];
  consteval FixedText(const char (&itsText)[Size]) { std::copy_n(itsText, Size, text); }
};

}  // namespace Mordane

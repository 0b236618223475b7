#pragma once
#include <algorithm>
#include <cstdint>
#include <limits>

// Arithmetic of the fight: values are 32 bits wide, ratios are ten-thousandths, products are formed in 64 bits, every
// division truncates.
namespace Mordane {

constexpr int Saturated(int64_t value) {
  return static_cast<int>(std::clamp<int64_t>(value, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}
// Truncates a product of floats, and saturates it too. NaN gives 0.
constexpr int Truncated(float value) {
  return value >= 2147483648.0f    ? std::numeric_limits<int>::max()
         : value <= -2147483648.0f ? std::numeric_limits<int>::min()
         : value == value          ? static_cast<int>(value)
                                   : 0;
}
// The part of a value that a ratio stands for: 3000 of 200 is 60.
constexpr int PartOf(int64_t value, int64_t ratio) { return Saturated(value * ratio / 10000); }
// The value plus that part: 200 raised by 3000 is 260.
constexpr int RaisedBy(int64_t value, int64_t ratio) { return PartOf(value, 10000 + ratio); }

}  // namespace Mordane

#pragma once
#include <vector>

#include "mordane/engine/Describe.h"

namespace Mordane::Engine {

// A point of a Curve.
struct CurveKey {
  float time = 0, value = 0;
  float inTangent = 0, outTangent = 0;  // the slope before and behind the key
};
DESCRIBE(CurveKey, time, value, inTangent, outTangent)

// A cubic curve through its keys, which must be in order of time. Before the first key and after the last, the value is
// constant.
struct Curve {
  std::vector<CurveKey> keys;
  float Evaluate(float time) const;  // 0 without keys
  float Duration() const { return keys.empty() ? 0 : keys.back().time; }
  static Curve Linear(float fromTime, float fromValue, float toTime, float toValue);
};
DESCRIBE(Curve, keys)

}  // namespace Mordane::Engine

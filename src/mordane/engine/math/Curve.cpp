#include "mordane/engine/math/Curve.h"

#include <algorithm>

namespace Mordane::Engine {

float Curve::Evaluate(float time) const {
  if (keys.empty()) return 0;
  const auto next = std::upper_bound(keys.begin(), keys.end(), time,
                                     [](float moment, const CurveKey& key) { return moment < key.time; });
  if (next == keys.begin()) return keys.front().value;
  if (next == keys.end()) return keys.back().value;
  const CurveKey &a = next[-1], &b = *next;
  const float span = b.time - a.time, t = (time - a.time) / span, rest = 1 - t;
  return rest * rest * ((1 + 2 * t) * a.value + t * span * a.outTangent) +
         t * t * ((1 + 2 * rest) * b.value - rest * span * b.inTangent);
}

Curve Curve::Linear(float fromTime, float fromValue, float toTime, float toValue) {
  const float slope = toTime > fromTime ? (toValue - fromValue) / (toTime - fromTime) : 0;
  return {{{fromTime, fromValue, slope, slope}, {toTime, toValue, slope, slope}}};
}

}  // namespace Mordane::Engine

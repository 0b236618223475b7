#pragma once
#include <algorithm>

#include "mordane/foundation/Modules.h"

namespace Mordane {

// Maths of the fight, which happens on the ground plane: "2D" means x and z alone. Angles are degrees; a positive turn
// goes from +x towards +z. Ratios are ten-thousandths.
struct FightMathUtils {
  // The lower bound is checked first, also when it exceeds the upper one.
  static constexpr int Clamp(int a, int amin, int amax) { return a < amin ? amin : a > amax ? amax : a; }
  static constexpr float Sqr(float a) { return a * a; }
  static constexpr int Sqr(int a) { return a * a; }
  static bool IsApproximate(float a, float b) {
    constexpr float leastDifference = 8 * std::numeric_limits<float>::denorm_min();
    return std::abs(a - b) < std::max(1e-6f * std::max(std::abs(a), std::abs(b)), leastDifference);
  }
  static bool IsZeroApproximate(float a) { return IsApproximate(a, 0); }
  // True if they are less than a hundred-thousandth apart.
  static constexpr bool IsSame(const Vector3& a, const Vector3& b) { return SquaredLength(a - b) < 1e-10f; }
  static constexpr bool IsZeroApproximate(const Vector3& a) { return SquaredLength(a) == 0; }
  static constexpr bool IsZeroApproximate2D(const Vector3& a) { return SqrMagnitude2D(a) == 0; }
  // t is limited to the range from 0 to 1.
  static constexpr Vector3 Lerp01(const Vector3& a, const Vector3& b, float t) {
    return Lerp(a, b, std::clamp(t, 0.0f, 1.0f));
  }

  static constexpr float Dot2D(const Vector3& a, const Vector3& b) { return a.x * b.x + a.z * b.z; }
  static constexpr float Det2D(const Vector3& a, const Vector3& b) { return a.x * b.z - a.z * b.x; }
  static constexpr float SqrMagnitude2D(const Vector3& a) { return Dot2D(a, a); }
  static constexpr float SqrDistance2D(const Vector3& p1, const Vector3& p2) { return SqrMagnitude2D(p2 - p1); }
  static float Distance2D(const Vector3& p1, const Vector3& p2) { return std::sqrt(SqrDistance2D(p1, p2)); }
  // Also true for points that are exactly this far apart.
  static constexpr bool IsWithin2D(const Vector3& p1, const Vector3& p2, float distance) {
    return SqrDistance2D(p1, p2) <= distance * distance;
  }

  // Returns the unit vector on the ground plane, or `defaultVal` unchanged if `a` has no direction there.
  static Vector3 Normalized2D(const Vector3& a, const Vector3& defaultVal = {}) {
    const float length = std::sqrt(SqrMagnitude2D(a));
    return length > 0 ? Vector3{a.x / length, 0, a.z / length} : defaultVal;
  }
  static Vector3 Normalized(const Vector3& a, const Vector3& defaultVal, float minSqrMagnitude = 0) {
    const float squared = SquaredLength(a);
    return squared == 0 || squared < minSqrMagnitude ? defaultVal : Engine::Normalized(a);
  }

  static float AngleNormalize(float a);                                // 0 to 360; -360 gives 360
  static float Angle2D(const Vector3& a, const Vector3& b);            // 0 to 180; 0 if one of them has no direction
  static float Angle2DSigned(const Vector3& from, const Vector3& to);  // the turn from one to the other
  static Vector3 Rotate2D(const Vector3& a, float angle);
  static Vector3 Rotate2D(const Vector3& a, const Vector3& from, const Vector3& to);  // by the turn between the two
  static Vector3 Rotate2D(const Vector3& a, const Vector3& to, float maxAngle);       // towards `to`, up to maxAngle
  // Turns an offset from a row so that its z axis points along `forward`.
  static Vector3 Along(const Vector3& forward, const Vector3& offset) { return Rotate2D(offset, Forward, forward); }
  // Returns the direction after a bounce off a surface, or `forward` if it points away from the surface.
  static Vector3 Reflect2D(const Vector3& forward, const Vector3& normal);
};

}  // namespace Mordane

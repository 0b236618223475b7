#include "mordane/math/FightMathUtils.h"

namespace Mordane {

float FightMathUtils::AngleNormalize(float a) { return a >= 0 ? std::fmod(a, 360.0f) : 360.0f - std::fmod(-a, 360.0f); }

float FightMathUtils::Angle2D(const Vector3& a, const Vector3& b) {
  const float squared = SqrMagnitude2D(a) * SqrMagnitude2D(b);
  if (squared == 0) return 0;
  return std::acos(std::clamp(Dot2D(a, b) / std::sqrt(squared), -1.0f, 1.0f)) * RadiansToDegrees;
}

float FightMathUtils::Angle2DSigned(const Vector3& from, const Vector3& to) {
  const float angle = Angle2D(from, to);
  return Det2D(from, to) < 0 ? -angle : angle;
}

Vector3 FightMathUtils::Rotate2D(const Vector3& a, float angle) {
  const float radians = angle * DegreesToRadians, sine = std::sin(radians), cosine = std::cos(radians);
  return {a.x * cosine - a.z * sine, a.y, a.x * sine + a.z * cosine};
}

Vector3 FightMathUtils::Rotate2D(const Vector3& a, const Vector3& from, const Vector3& to) {
  return Rotate2D(a, Angle2DSigned(from, to));
}

Vector3 FightMathUtils::Rotate2D(const Vector3& a, const Vector3& to, float maxAngle) {
  const float angle = std::min(Angle2D(a, to), maxAngle);
  return Rotate2D(a, Det2D(a, to) < 0 ? -angle : angle);
}

Vector3 FightMathUtils::Reflect2D(const Vector3& forward, const Vector3& normal) {
  const float into = Dot2D(forward, normal);
  if (IsSame(normal, {}) || into >= 0) return forward;
  return Engine::Normalized(forward - normal * (2 * into));
}

}  // namespace Mordane

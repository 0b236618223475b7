#include "mordane/engine/math/Vector.h"

#include <algorithm>

namespace Mordane::Engine {

namespace {

// Converts to degrees from 0 to 360. Tiny negative angles stay, so that no rotation reads as 0 and not as 360.
float PositiveDegrees(float radians) {
  const float degrees = radians * RadiansToDegrees;
  return degrees < -1e-4f ? degrees + 360.0f : degrees;
}

// The rotation whose axes are the given unit vectors.
Quaternion FromAxes(const Vector3& right, const Vector3& up, const Vector3& forward) {
  // Each term is four times the square of one component; dividing by the greatest keeps the others exact.
  const float w = 1 + right.x + up.y + forward.z;
  const float x = 1 + right.x - up.y - forward.z;
  const float y = 1 - right.x + up.y - forward.z;
  const float z = 1 - right.x - up.y + forward.z;
  const float greatest = std::max({w, x, y, z});
  const float s = 0.5f / std::sqrt(greatest);
  if (greatest == w) return {(up.z - forward.y) * s, (forward.x - right.z) * s, (right.y - up.x) * s, w * s};
  if (greatest == x) return {x * s, (right.y + up.x) * s, (forward.x + right.z) * s, (up.z - forward.y) * s};
  if (greatest == y) return {(right.y + up.x) * s, y * s, (up.z + forward.y) * s, (forward.x - right.z) * s};
  return {(forward.x + right.z) * s, (up.z + forward.y) * s, z * s, (right.y - up.x) * s};
}

float Dot(const Quaternion& a, const Quaternion& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }

}  // namespace

Vector3 MoveTowards(const Vector3& from, const Vector3& to, float step) {
  const Vector3 way = to - from;
  const float distance = Length(way);
  return distance <= step || distance == 0 ? to : from + way * (step / distance);
}

float Angle(const Vector3& a, const Vector3& b) {
  const float lengths = std::sqrt(SquaredLength(a) * SquaredLength(b));
  return lengths > 0 ? std::acos(std::clamp(Dot(a, b) / lengths, -1.0f, 1.0f)) * RadiansToDegrees : 0;
}

Quaternion Quaternion::Euler(const Vector3& degrees) {
  return AngleAxis(degrees.y, Up) * AngleAxis(degrees.x, Right) * AngleAxis(degrees.z, Forward);
}

Quaternion Quaternion::AngleAxis(float degrees, const Vector3& axis) {
  if (SquaredLength(axis) == 0) return {};
  const float half = degrees * DegreesToRadians * 0.5f;
  const Vector3 part = Normalized(axis) * std::sin(half);
  return {part.x, part.y, part.z, std::cos(half)};
}

Quaternion Quaternion::LookRotation(const Vector3& forward, const Vector3& up) {
  const Vector3 front = Normalized(forward);
  if (front == Vector3{}) return {};
  Vector3 right = Cross(up, front);
  // A view along `up` has no right side of its own: take the one without rotation.
  if (SquaredLength(right) < 1e-10f) right = std::abs(front.x) < 0.9f ? Right : Cross(Up, front);
  const Vector3 top = Normalized(Cross(front, right));
  return FromAxes(Cross(top, front), top, front);
}

Vector3 Quaternion::EulerAngles() const {
  const Vector3 front = *this * Engine::Forward, right = *this * Engine::Right, top = *this * Engine::Up;
  const float level = std::sqrt(front.x * front.x + front.z * front.z);
  const float pitch = PositiveDegrees(std::atan2(-front.y, level));
  // Straight up or down, turns about y and z are the same: all of it counts as y.
  if (level < 1e-4f) return {pitch, PositiveDegrees(std::atan2(-right.z, right.x)), 0};
  return {pitch, PositiveDegrees(std::atan2(front.x, front.z)), PositiveDegrees(std::atan2(right.y, top.y))};
}

Quaternion operator*(const Quaternion& a, const Quaternion& b) {
  return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
          a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}

Vector3 operator*(const Quaternion& q, const Vector3& v) {
  const Vector3 axis{q.x, q.y, q.z};
  const Vector3 turn = Cross(axis, v) * 2;
  return v + turn * q.w + Cross(axis, turn);
}

Quaternion Inverse(const Quaternion& q) {
  const float squared = Dot(q, q);
  return squared > 0 ? Quaternion{-q.x / squared, -q.y / squared, -q.z / squared, q.w / squared} : q;
}

Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t) {
  t = std::clamp(t, 0.0f, 1.0f);
  const float dot = Dot(a, b);
  const float side = dot < 0 ? -1.0f : 1.0f;  // q and -q are one rotation: take the short way
  const float angle = std::acos(std::min(dot * side, 1.0f));
  float from = 1 - t, to = t;
  if (angle > 1e-3f) {
    from = std::sin(from * angle) / std::sin(angle);
    to = std::sin(to * angle) / std::sin(angle);
  }
  to *= side;
  const Quaternion mix{a.x * from + b.x * to, a.y * from + b.y * to, a.z * from + b.z * to, a.w * from + b.w * to};
  const float length = std::sqrt(Dot(mix, mix));
  return length > 0 ? Quaternion{mix.x / length, mix.y / length, mix.z / length, mix.w / length} : a;
}

}  // namespace Mordane::Engine

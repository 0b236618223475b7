#pragma once
#include <cmath>

// Vectors of the world: single precision, left-handed, y up, forward +z, right +x.
namespace Mordane::Engine {

constexpr float Pi = 3.14159274f;
constexpr float DegreesToRadians = Pi / 180.0f;
constexpr float RadiansToDegrees = 180.0f / Pi;

struct Vector2 {
  float x = 0, y = 0;
  bool operator==(const Vector2&) const = default;
};

constexpr Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }
constexpr Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }
constexpr Vector2 operator*(Vector2 a, float s) { return {a.x * s, a.y * s}; }
constexpr float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
inline float Length(Vector2 a) { return std::sqrt(Dot(a, a)); }

struct Vector3 {
  float x = 0, y = 0, z = 0;
  bool operator==(const Vector3&) const = default;
  constexpr Vector3& operator+=(const Vector3& b) { return *this = {x + b.x, y + b.y, z + b.z}; }
  constexpr Vector3& operator-=(const Vector3& b) { return *this = {x - b.x, y - b.y, z - b.z}; }
};

constexpr Vector3 Forward{0, 0, 1};
constexpr Vector3 Up{0, 1, 0};
constexpr Vector3 Right{1, 0, 0};

constexpr Vector3 operator+(const Vector3& a, const Vector3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
constexpr Vector3 operator-(const Vector3& a, const Vector3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr Vector3 operator-(const Vector3& a) { return {-a.x, -a.y, -a.z}; }
constexpr Vector3 operator*(const Vector3& a, float s) { return {a.x * s, a.y * s, a.z * s}; }
constexpr Vector3 operator*(float s, const Vector3& a) { return a * s; }
constexpr Vector3 operator/(const Vector3& a, float s) { return {a.x / s, a.y / s, a.z / s}; }
constexpr float Dot(const Vector3& a, const Vector3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr Vector3 Cross(const Vector3& a, const Vector3& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
constexpr float SquaredLength(const Vector3& a) { return Dot(a, a); }
inline float Length(const Vector3& a) { return std::sqrt(Dot(a, a)); }
inline float Distance(const Vector3& a, const Vector3& b) { return Length(a - b); }

// Returns `a` with length 1, or zero if it is too short (1e-5) to have a direction.
inline Vector3 Normalized(const Vector3& a) {
  const float length = Length(a);
  return length > 1e-5f ? a / length : Vector3{};
}
constexpr Vector3 Lerp(const Vector3& a, const Vector3& b, float t) { return a + (b - a) * t; }
constexpr float Lerp(float a, float b, float t) { return a + (b - a) * t; }

// Moves `from` towards `to`, by at most `step`.
Vector3 MoveTowards(const Vector3& from, const Vector3& to, float step);
// Degrees between two vectors, 0 to 180; 0 if one of them is zero.
float Angle(const Vector3& a, const Vector3& b);

struct Quaternion {
  float x = 0, y = 0, z = 0, w = 1;
  bool operator==(const Quaternion&) const = default;

  // Turns about z, then x, then y, in degrees.
  static Quaternion Euler(const Vector3& degrees);
  static Quaternion AngleAxis(float degrees, const Vector3& axis);
  // Faces `forward` with the top towards `up`; no rotation for a zero forward.
  static Quaternion LookRotation(const Vector3& forward, const Vector3& up = Up);
  Vector3 EulerAngles() const;
};

Quaternion operator*(const Quaternion& a, const Quaternion& b);
Vector3 operator*(const Quaternion& q, const Vector3& v);
Quaternion Inverse(const Quaternion& q);
// Interpolates from a to b by the shortest turn; t is clamped to 0 to 1.
Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t);

struct Color {
  float r = 0, g = 0, b = 0, a = 1;
  bool operator==(const Color&) const = default;
};
constexpr Color Lerp(const Color& a, const Color& b, float t) {
  return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}

}  // namespace Mordane::Engine

#pragma once
#include <span>

#include "mordane/engine/math/VectorTypes.h"

namespace Mordane::Engine {

struct Vector4 {
  float x = 0, y = 0, z = 0, w = 0;
  bool operator==(const Vector4&) const = default;
};
DESCRIBE(Vector4, x, y, z, w)

constexpr Vector4 Extended(const Vector3& v, float w) { return {v.x, v.y, v.z, w}; }
constexpr float Dot(const Vector4& a, const Vector4& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }

// Four rows, applied to a column. The default changes nothing.
//
// In `a * b`, b acts first.
struct Matrix4 {
  Vector4 row0{1, 0, 0, 0}, row1{0, 1, 0, 0}, row2{0, 0, 1, 0}, row3{0, 0, 0, 1};
  bool operator==(const Matrix4&) const = default;

  // Returns a matrix that first scales, then turns, then moves.
  static Matrix4 Place(const Vector3& position, const Quaternion& rotation = {}, const Vector3& scale = {1, 1, 1});
  // Mirrors at the plane through `point`; the normal must have length 1.
  static Matrix4 Reflection(const Vector3& point, const Vector3& normal);
  // Returns a matrix that projects a view along -z into the cube from -1 to 1. `fieldOfView` is the vertical angle in
  // degrees.
  static Matrix4 Perspective(float fieldOfView, float aspect, float near, float far);
  static Matrix4 Orthographic(float halfHeight, float aspect, float near, float far);

  Vector3 MultiplyPoint(const Vector3& point) const;  // without the perspective division
  Vector3 MultiplyVector(const Vector3& vector) const;
  Matrix4 Transposed() const;
  Matrix4 Inverted() const;  // all zero when there is no inverse
  // Returns this projection with its near plane moved to `plane`, in view space. The normal points to the visible side.
  Matrix4 WithNearPlane(const Vector4& plane) const;
};
DESCRIBE_CLASS(Matrix4)

Vector4 operator*(const Matrix4& m, const Vector4& v);
Matrix4 operator*(const Matrix4& a, const Matrix4& b);

// Converts from the object's space to world space.
Matrix4 LocalToWorld(const class SceneObject& object);

// An axis-aligned box.
struct Bounds {
  Vector3 center;
  Vector3 extents;  // half of its size
  bool operator==(const Bounds&) const = default;

  // The smallest box around the points, each moved by the matrix. Without points, a box of size 0 where the matrix
  // moves the origin.
  static Bounds Around(std::span<const Vector3> points, const Matrix4& place = {});
  Vector3 Minimum() const { return center - extents; }
  Vector3 Maximum() const { return center + extents; }
};
DESCRIBE(Bounds, center, extents)

struct Ray {
  Vector3 origin, direction;
};
DESCRIBE(Ray, origin, direction)

}  // namespace Mordane::Engine

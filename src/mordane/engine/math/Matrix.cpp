#include "mordane/engine/math/Matrix.h"

#include "mordane/engine/objects/SceneObject.h"
#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Engine {

Matrix4 Matrix4::Place(const Vector3& position, const Quaternion& rotation, const Vector3& scale) {
  return Matrix4{Extended(rotation * Right * scale.x, 0), Extended(rotation * Up * scale.y, 0),
                 Extended(rotation * Forward * scale.z, 0), Extended(position, 1)}
      .Transposed();
}

Matrix4 Matrix4::Reflection(const Vector3& point, const Vector3& normal) {
  const auto row = [&](const Vector3& axis) {
    const float twice = 2 * Dot(axis, normal);
    return Extended(axis - normal * twice, Dot(normal, point) * twice);
  };
  return {row(Right), row(Up), row(Forward)};
}

Matrix4 Matrix4::Perspective(float fieldOfView, float aspect, float near, float far) {
  const float zoom = 1 / std::tan(fieldOfView * DegreesToRadians / 2);
  return {{zoom / aspect, 0, 0, 0},
          {0, zoom, 0, 0},
          {0, 0, (far + near) / (near - far), 2 * far * near / (near - far)},
          {0, 0, -1, 0}};
}

Matrix4 Matrix4::Orthographic(float halfHeight, float aspect, float near, float far) {
  return {{1 / (halfHeight * aspect), 0, 0, 0},
          {0, 1 / halfHeight, 0, 0},
          {0, 0, 2 / (near - far), (far + near) / (near - far)}};
}

Vector4 operator*(const Matrix4& m, const Vector4& v) {
  return {Dot(m.row0, v), Dot(m.row1, v), Dot(m.row2, v), Dot(m.row3, v)};
}

Matrix4 operator*(const Matrix4& a, const Matrix4& b) {
  const Matrix4 columns = b.Transposed();
  return {columns * a.row0, columns * a.row1, columns * a.row2, columns * a.row3};
}

static Vector3 Shortened(const Vector4& v) { return {v.x, v.y, v.z}; }

Vector3 Matrix4::MultiplyPoint(const Vector3& point) const { return Shortened(*this * Extended(point, 1)); }
Vector3 Matrix4::MultiplyVector(const Vector3& vector) const { return Shortened(*this * Extended(vector, 0)); }

Matrix4 Matrix4::Transposed() const {
  return {{row0.x, row1.x, row2.x, row3.x},
          {row0.y, row1.y, row2.y, row3.y},
          {row0.z, row1.z, row2.z, row3.z},
          {row0.w, row1.w, row2.w, row3.w}};
}

// By cofactors, written with the upper three parts of the columns (a to d) and the last row.
Matrix4 Matrix4::Inverted() const {
  const Matrix4 columns = Transposed();
  const Vector3 a = Shortened(columns.row0), b = Shortened(columns.row1), c = Shortened(columns.row2),
                d = Shortened(columns.row3);
  const auto [x, y, z, w] = row3;
  Vector3 s = Cross(a, b), t = Cross(c, d), u = a * y - b * x, v = c * w - d * z;
  const float determinant = Dot(s, v) + Dot(t, u);
  if (determinant == 0) return {{}, {}, {}, {}};
  for (Vector3* part : {&s, &t, &u, &v}) *part = *part / determinant;
  return {Extended(Cross(b, v) + t * y, -Dot(b, t)), Extended(Cross(v, a) - t * x, Dot(a, t)),
          Extended(Cross(d, u) + s * w, -Dot(d, s)), Extended(Cross(u, c) - s * z, Dot(c, s))};
}

Matrix4 Matrix4::WithNearPlane(const Vector4& plane) const {
  // The far plane tilts too. It is laid through the corner of the view opposite the near plane, which loses the least.
  const Vector4 corner = Inverted() * Vector4{std::copysign(1.0f, plane.x), std::copysign(1.0f, plane.y), 1, 1};
  const float reach = Dot(plane, corner);
  if (reach == 0) return *this;
  const float s = 2 / reach;
  return {row0, row1, {plane.x * s - row3.x, plane.y * s - row3.y, plane.z * s - row3.z, plane.w * s - row3.w}, row3};
}

Matrix4 LocalToWorld(const SceneObject& object) {
  const Matrix4 own = Matrix4::Place(object.GetLocalPosition(), object.localRotation, object.localScale);
  return object.GetParent() ? LocalToWorld(*object.GetParent()) * own : own;
}

Bounds Bounds::Around(std::span<const Vector3> points, const Matrix4& place) {
  Vector3 low = place.MultiplyPoint(points.empty() ? Vector3{} : points.front()), high = low;
  for (const Vector3& local : points) {
    const Vector3 point = place.MultiplyPoint(local);
    low = {std::min(low.x, point.x), std::min(low.y, point.y), std::min(low.z, point.z)};
    high = {std::max(high.x, point.x), std::max(high.y, point.y), std::max(high.z, point.z)};
  }
  return {(low + high) / 2, (high - low) / 2};
}

// For scripts a matrix is a plain table, so they find its operations in the class table.
SCRIPT_CLASS(Matrix4, FIELD(row0), FIELD(row1), FIELD(row2), FIELD(row3), OPERATION(Place), OPERATION(Perspective),
             FUNCTION("Multiply", [](Matrix4 a, Matrix4 b) { return a * b; }),
             FUNCTION("Invert", [](Matrix4 matrix) { return matrix.Inverted(); }),
             FUNCTION("MultiplyPoint", [](Matrix4 matrix, Vector3 point) { return matrix.MultiplyPoint(point); }))

}  // namespace Mordane::Engine

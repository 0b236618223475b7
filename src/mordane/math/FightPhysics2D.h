#pragma once
#include "mordane/math/FightMathUtils.h"

namespace Mordane {

// Collisions on the ground plane. An oriented box (OBB) has its half height along the unit direction `zAxis` and its
// half width across it, to the right; a sector reaches `halfAngle` degrees to both sides of the unit direction `dir`.
// Edges and touching count as inside, unless a comment says otherwise.
struct FightPhysics2D {
  // Returns twice the area, positive if c lies to the left of the line from a to b.
  static constexpr float TriangleAreaSigned(const Vector3& a, const Vector3& b, const Vector3& c) {
    return FightMathUtils::Det2D(a - c, b - c);
  }

  static bool IsPointInSegment(const Vector3& p, const Vector3& a, const Vector3& b);
  static bool IsPointInTriangle(const Vector3& p, const Vector3& a, const Vector3& b, const Vector3& c);
  static constexpr bool IsPointInCircle(const Vector3& p, const Vector3& center, float radius) {
    return FightMathUtils::IsWithin2D(p, center, radius);
  }
  static bool IsPointInSector(const Vector3& p, const Vector3& center, float radius, const Vector3& dir,
                              float halfAngle);
  static constexpr bool IsPointInAABB(const Vector3& p, const Vector3& amin, const Vector3& amax) {
    return amin.x <= p.x && p.x <= amax.x && amin.z <= p.z && p.z <= amax.z;
  }
  static bool IsPointInOBB(const Vector3& p, const Vector3& center, float halfWidth, float halfHeight,
                           const Vector3& zAxis);

  static Vector3 ClosestPtPointSegment(const Vector3& p, const Vector3& a, const Vector3& b);
  static Vector3 ClosestPtPointTriangle(const Vector3& p, const Vector3& a, const Vector3& b, const Vector3& c);
  static Vector3 ClosestPtPointCircle(const Vector3& p, const Vector3& center, float radius);
  static Vector3 ClosestPtPointOBB(const Vector3& p, const Vector3& center, float halfWidth, float halfHeight,
                                   const Vector3& zAxis);
  static float SqrDistPointSegment(const Vector3& p, const Vector3& a, const Vector3& b);
  static float SqrDistPointTriangle(const Vector3& p, const Vector3& a, const Vector3& b, const Vector3& c);
  static float SqrDistPointOBB(const Vector3& p, const Vector3& center, float halfWidth, float halfHeight,
                               const Vector3& zAxis) {
    const Vector3 q = ToBox(p - center, zAxis);
    return FightMathUtils::Sqr(std::max(std::abs(q.x) - halfWidth, 0.0f)) +
           FightMathUtils::Sqr(std::max(std::abs(q.z) - halfHeight, 0.0f));
  }

  // Segments must cross: one that only touches the other does not count.
  static bool TestSegmentSegment(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d);
  static bool TestSegmentTriangle(const Vector3& sa, const Vector3& sb, const Vector3& ta, const Vector3& tb,
                                  const Vector3& tc);
  static bool TestSegmentCircle(const Vector3& a, const Vector3& b, const Vector3& center, float radius);
  static bool TestSegmentAABB(const Vector3& a, const Vector3& b, const Vector3& amin, const Vector3& amax);
  static bool TestSegmentOBB(const Vector3& sa, const Vector3& sb, const Vector3& center, float halfWidth,
                             float halfHeight, const Vector3& zAxis);
  static constexpr bool TestCircleCircle(const Vector3& centerA, float radiusA, const Vector3& centerB, float radiusB) {
    return FightMathUtils::IsWithin2D(centerA, centerB, radiusA + radiusB);
  }
  static bool TestCircleSector(const Vector3& circleCenter, float circleRadius, const Vector3& sectorCenter,
                               float sectorRadius, const Vector3& sectorDir, float sectorHalfAngle);
  static bool TestCircleCapsule(const Vector3& circleCenter, float circleRadius, const Vector3& capsuleA,
                                const Vector3& capsuleB, float capsuleRadius);
  static bool TestCircleAABB(const Vector3& circleCenter, float circleRadius, const Vector3& amin, const Vector3& amax);
  static bool TestCircleOBB(const Vector3& circleCenter, float circleRadius, const Vector3& obbCenter,
                            float obbHalfWidth, float obbHalfHeight, const Vector3& obbZAxis) {
    return SqrDistPointOBB(circleCenter, obbCenter, obbHalfWidth, obbHalfHeight, obbZAxis) <=
           FightMathUtils::Sqr(circleRadius);
  }
  static bool TestRayCircle(const Vector3& p, const Vector3& d, const Vector3& center, float radius);

  // A ray starts at p and has no end; t counts in lengths of d. The normal faces the ray's origin. A ray that starts
  // inside a shape meets it at t = 0.
  static bool IntersectRayRay(const Vector3& p0, const Vector3& d0, const Vector3& p1, const Vector3& d1, float& t0,
                              float& t1);
  static bool IntersectRaySegment(const Vector3& p, const Vector3& d, const Vector3& a, const Vector3& b, float& t,
                                  Vector3& normal);
  static bool IntersectRayTriangle(const Vector3& p, const Vector3& d, const Vector3& a, const Vector3& b,
                                   const Vector3& c, float& t, Vector3& normal);
  static bool IntersectRayCircle(const Vector3& p, const Vector3& d, const Vector3& center, float radius, float& t,
                                 Vector3& normal);
  static bool IntersectRayAABB(const Vector3& p, const Vector3& d, const Vector3& amin, const Vector3& amax, float& t,
                               Vector3& normal);
  static bool IntersectRayOBB(const Vector3& p, const Vector3& d, const Vector3& center, float halfWidth,
                              float halfHeight, const Vector3& zAxis, float& t, Vector3& normal);

  // The circle moves by v; it hits when t is at most 1. Boxes grow by its radius and keep their square corners.
  static bool IntersectMovingCircleCircle(const Vector3& centerA, float radiusA, const Vector3& vA,
                                          const Vector3& centerB, float radiusB, float& t, Vector3& normal);
  static bool IntersectMovingCircleAABB(const Vector3& center, float radius, const Vector3& v, const Vector3& amin,
                                        const Vector3& amax, float& t, Vector3& normal);
  static bool IntersectMovingCircleOBB(const Vector3& circleCenter, float circleRadius, const Vector3& v,
                                       const Vector3& obbCenter, float obbHalfWidth, float obbHalfHeight,
                                       const Vector3& obbZAxis, float& t, Vector3& normal);

 private:
  // These convert between the world and the coordinates of a box, whose x runs across and whose z runs along it.
  static constexpr Vector3 ToBox(const Vector3& a, const Vector3& zAxis) {
    return {FightMathUtils::Det2D(a, zAxis), a.y, FightMathUtils::Dot2D(a, zAxis)};
  }
  static constexpr Vector3 FromBox(const Vector3& a, const Vector3& zAxis) {
    return {a.x * zAxis.z + a.z * zAxis.x, a.y, a.z * zAxis.z - a.x * zAxis.x};
  }
};

}  // namespace Mordane

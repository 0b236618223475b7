/*
 * Answers where points, segments, circles, triangles, sectors and boxes meet on the ground plane,
 * deciding by x and z and leaving height out of the tests. Harder cases are reduced to simpler
 * ones: the segment and ray tests turn an oriented box into its own coordinates and treat it as an
 * axis-aligned one, and a moving circle becomes a ray against a shape grown by its radius. The ray
 * functions report through t and normal, which mean something only after a true result. Nothing is
 * kept between calls, so they need no particular order.
 */
#include "mordane/math/FightPhysics2D.h"

namespace Mordane {

using M = FightMathUtils;

namespace {

// Plays the part of infinity: the t of a hit not found yet, or of an exit from a box not bounded
// yet.
constexpr float Unlimited = std::numeric_limits<float>::max();

// Above 0 if q lies to the right of the line from u to v.
float Side(const Vector3& u, const Vector3& v, const Vector3& q) { return M::Det2D(q - u, v - u); }

// The ends may come in either order, and both belong to the range.
bool IsBetween(float a, float end1, float end2) { return std::min(end1, end2) <= a && a <= std::max(end1, end2); }

// True if all points lie on the same side of the line from u to v.
bool AreApart(const Vector3& u, const Vector3& v, std::initializer_list<Vector3> points) {
  // Both comparisons are strict, so a point exactly on the line prevents a separation and touching
  // shapes count as meeting. If u equals v, each side is 0 and nothing is ever apart.
  const auto isRight = [&](const Vector3& q) { return Side(u, v, q) > 0; };
  const auto isLeft = [&](const Vector3& q) { return Side(u, v, q) < 0; };
  return std::all_of(points.begin(), points.end(), isRight) || std::all_of(points.begin(), points.end(), isLeft);
}

}  // namespace

bool FightPhysics2D::IsPointInSegment(const Vector3& p, const Vector3& a, const Vector3& b) {
  // The range checks confine p to the extent of the segment, as the determinant alone would accept
  // the whole infinite line. It is compared with 0 exactly: for a = (0, 0) and b = (4, 2), p = (2,
  // 1) gives 2 * 2 - 1 * 4 = 0 and passes.
  return IsBetween(p.x, a.x, b.x) && IsBetween(p.z, a.z, b.z) && M::Det2D(p - a, b - a) == 0;
}

bool FightPhysics2D::IsPointInTriangle(const Vector3& p, const Vector3& a, const Vector3& b, const Vector3& c) {
  const float side = Side(a, b, p);
  return side * Side(b, c, p) >= 0 && side * Side(c, a, p) >= 0;
}

bool FightPhysics2D::IsPointInSector(const Vector3& p, const Vector3& center, float radius, const Vector3& dir,
                                     float halfAngle) {
  // Angle2D returns 0 if p lies on the center, so the tip belongs to the sector.
  return IsPointInCircle(p, center, radius) && M::Angle2D(p - center, dir) <= halfAngle;
}

bool FightPhysics2D::IsPointInOBB(const Vector3& p, const Vector3& center, float halfWidth, float halfHeight,
                                  const Vector3& zAxis) {
  // The axis must have length 1, because ToBox multiplies by its length: an axis of length 2 would
  // double q and so halve the box.
  const Vector3 q = ToBox(p - center, zAxis);
  return std::abs(q.x) <= halfWidth && std::abs(q.z) <= halfHeight;
}

Vector3 FightPhysics2D::ClosestPtPointSegment(const Vector3& p, const Vector3& a, const Vector3& b) {
  const float along = M::Dot2D(p - a, b - a), whole = M::SqrMagnitude2D(b - a);
  // Also catches a segment whose ends coincide, where along is 0, so the division below never sees
  // a whole of 0. With a = (0, 0), b = (10, 0) and p = (4, 3), along is 40 and whole is 100, which
  // gives (4, 0).
  if (along <= 0) return a;
  return along >= whole ? b : a + (b - a) * (along / whole);
}

// Checks the regions around the corners and edges one after another and returns at the first that
// contains p; what remains is the inside. Each product is named after its edge and the corner it
// is measured from, so abB is the progress of p along ab, counted from b.
Vector3 FightPhysics2D::ClosestPtPointTriangle(const Vector3& p, const Vector3& a, const Vector3& b, const Vector3& c) {
  const Vector3 ab = b - a, ac = c - a;
  const float abA = M::Dot2D(ab, p - a), acA = M::Dot2D(ac, p - a);
  if (abA <= 0 && acA <= 0) return a;
  const float abB = M::Dot2D(ab, p - b), acB = M::Dot2D(ac, p - b);
  // Here p is past b as seen from a, and acB <= abB means that it does not advance from b towards
  // c either.
  if (abB >= 0 && acB <= abB) return b;
  // The weight of each corner is the area of the triangle between p and the opposite edge.
  const float weightC = abA * acB - abB * acA;
  const bool hasEdge = abA > abB;  // otherwise a and b are the same point
  // The difference abA - abB is the squared length of ab, so the quotient is the place along the
  // edge; hasEdge prevents 0 / 0. With a = (0, 0), b = (4, 0), c = (0, 4) and p = (1, -2), abA is
  // 4, abB is -12 and weightC is -128, so the result lies 4 / 16 along ab, at (1, 0).
  if (hasEdge && weightC <= 0 && abA >= 0 && abB <= 0) return a + ab * (abA / (abA - abB));
  const float abC = M::Dot2D(ab, p - c), acC = M::Dot2D(ac, p - c);
  if (acC >= 0 && abC <= acC) return c;
  const float weightB = abC * acA - abA * acC;
  if (weightB <= 0 && acA >= 0 && acC <= 0) return a + ac * (acA / (acA - acC));
  const float weightA = abB * acC - abC * acB;
  // These are the progress from b towards c and from c towards b. Their sum is the squared length
  // of bc.
  const float fromB = acB - abB, fromC = abC - acC;
  if (weightA <= 0 && fromB >= 0 && fromC >= 0) return b + (c - b) * (fromB / (fromB + fromC));
  // Now p is inside, and the weights rebuild its x and z, with the height taken from the corners.
  // For the triangle above and p = (1, 1), the weights of a, b and c are 128, 64 and 64, which
  // gives a + ab / 4 + ac / 4.
  const float whole = weightA + weightB + weightC;
  return a + ab * (weightB / whole) + ac * (weightC / whole);
}

Vector3 FightPhysics2D::ClosestPtPointCircle(const Vector3& p, const Vector3& center, float radius) {
  // A point inside keeps its x and z but moves to the height of the center, as do the points put
  // on the rim below.
  if (IsPointInCircle(p, center, radius)) return {p.x, center.y, p.z};
  return center + M::Normalized2D(p - center) * radius;
}

Vector3 FightPhysics2D::ClosestPtPointOBB(const Vector3& p, const Vector3& center, float halfWidth, float halfHeight,
                                          const Vector3& zAxis) {
  const Vector3 q = ToBox(p - center, zAxis);
  // std::clamp needs a lower bound that is not above the upper one, so neither half size may be
  // negative.
  const float across = std::clamp(q.x, -halfWidth, halfWidth), along = std::clamp(q.z, -halfHeight, halfHeight);
  // The first vector is zAxis turned to the right, the same x axis that ToBox measures along.
  return center + Vector3{zAxis.z, 0, -zAxis.x} * across + zAxis * along;
}

float FightPhysics2D::SqrDistPointSegment(const Vector3& p, const Vector3& a, const Vector3& b) {
  const float along = M::Dot2D(p - a, b - a);
  if (along <= 0) return M::SqrDistance2D(p, a);
  const float whole = M::SqrMagnitude2D(b - a);
  // Pythagoras without building the closest point: for a = (0, 0), b = (10, 0) and p = (4, 3) this
  // is 25 - 40 * 40 / 100 = 9.
  return along >= whole ? M::SqrDistance2D(p, b) : M::SqrDistance2D(p, a) - along * along / whole;
}

float FightPhysics2D::SqrDistPointTriangle(const Vector3& p, const Vector3& a, const Vector3& b, const Vector3& c) {
  return M::SqrDistance2D(p, ClosestPtPointTriangle(p, a, b, c));
}

bool FightPhysics2D::TestSegmentSegment(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d) {
  const float a1 = TriangleAreaSigned(a, b, c), a2 = TriangleAreaSigned(a, b, d), a3 = TriangleAreaSigned(c, d, a);
  // The first product is negative if c and d lie on opposite sides of ab. The sum a3 + a1 - a2
  // equals the area of c, d and b, so the second product asks the same about a and b without a
  // fourth determinant. Touching and parallel segments give a product that is not negative.
  return a1 * a2 < 0 && a3 * (a3 + a1 - a2) < 0;
}

bool FightPhysics2D::TestSegmentTriangle(const Vector3& sa, const Vector3& sb, const Vector3& ta, const Vector3& tb,
                                         const Vector3& tc) {
  // Beyond an edge: both ends of the segment on the outer side, or both further in than the third corner.
  const auto isBeyond = [&](const Vector3& u, const Vector3& v, const Vector3& opposite) {
    // The sign of inner tells on which side the triangle lies, so its corners may run either way
    // round.
    const float end1 = Side(u, v, sa), end2 = Side(u, v, sb), inner = Side(u, v, opposite);
    return std::max(end1, end2) < std::min(0.0f, inner) || std::min(end1, end2) > std::max(0.0f, inner);
  };
  // Convex shapes are disjoint only if a line parallel to one of their edges separates them, so
  // the segment and the three edges are enough to try.
  return !AreApart(sa, sb, {ta, tb, tc}) && !isBeyond(ta, tb, tc) && !isBeyond(tb, tc, ta) && !isBeyond(tc, ta, tb);
}

bool FightPhysics2D::TestSegmentCircle(const Vector3& a, const Vector3& b, const Vector3& center, float radius) {
  return SqrDistPointSegment(center, a, b) <= M::Sqr(radius);
}

bool FightPhysics2D::TestSegmentAABB(const Vector3& a, const Vector3& b, const Vector3& amin, const Vector3& amax) {
  if (std::max(a.x, b.x) < amin.x || std::min(a.x, b.x) > amax.x) return false;
  if (std::max(a.z, b.z) < amin.z || std::min(a.z, b.z) > amax.z) return false;
  // Overlapping ranges are not enough: the segment from (0, 3) to (3, 0) overlaps the box from (0,
  // 0) to (1, 1) on both axes, yet all four corners lie on one side of it.
  return !AreApart(a, b, {amin, {amin.x, 0, amax.z}, amax, {amax.x, 0, amin.z}});
}

bool FightPhysics2D::TestSegmentOBB(const Vector3& sa, const Vector3& sb, const Vector3& center, float halfWidth,
                                    float halfHeight, const Vector3& zAxis) {
  const Vector3 corner{halfWidth, 0, halfHeight};
  // An axis of another length is accepted here, and one without direction falls back to Forward.
  const Vector3 along = M::Normalized2D(zAxis, Forward);
  return TestSegmentAABB(ToBox(sa - center, along), ToBox(sb - center, along), -corner, corner);
}

bool FightPhysics2D::TestCircleSector(const Vector3& circleCenter, float circleRadius, const Vector3& sectorCenter,
                                      float sectorRadius, const Vector3& sectorDir, float sectorHalfAngle) {
  if (!TestCircleCircle(circleCenter, circleRadius, sectorCenter, sectorRadius)) return false;
  const Vector3 way = circleCenter - sectorCenter;
  // The circles are known to overlap by now, so a center within the angle settles it. Otherwise
  // the nearest part of the sector is a straight edge.
  if (M::Angle2D(way, sectorDir) < sectorHalfAngle) return true;
  // The sector is symmetric: mirror the circle's center to one side and measure to that edge.
  const Vector3 folded{M::Dot2D(way, sectorDir), 0, std::abs(M::Det2D(way, sectorDir))};
  const float radians = sectorHalfAngle * DegreesToRadians;
  const Vector3 end{sectorRadius * std::cos(radians), 0, sectorRadius * std::sin(radians)};
  // With a sector of radius 5 along +z, a half angle of 45 and way = (-3, 0), folded is (0, 0, 3)
  // and the squared distance to the edge is 4.5: a circle of radius 2 misses, one of radius 3
  // hits.
  return SqrDistPointSegment(folded, {}, end) <= M::Sqr(circleRadius);
}

bool FightPhysics2D::TestCircleCapsule(const Vector3& circleCenter, float circleRadius, const Vector3& capsuleA,
                                       const Vector3& capsuleB, float capsuleRadius) {
  // A capsule is everything within its radius of a segment, so its radius can be added to that of
  // the circle.
  return TestSegmentCircle(capsuleA, capsuleB, circleCenter, circleRadius + capsuleRadius);
}

bool FightPhysics2D::TestCircleAABB(const Vector3& circleCenter, float circleRadius, const Vector3& amin,
                                    const Vector3& amax) {
  // With Forward as the axis, the half width comes from x and the half height from z.
  return TestCircleOBB(circleCenter, circleRadius, (amin + amax) * 0.5f, (amax.x - amin.x) * 0.5f,
                       (amax.z - amin.z) * 0.5f, Forward);
}

bool FightPhysics2D::TestRayCircle(const Vector3& p, const Vector3& d, const Vector3& center, float radius) {
  float t;
  Vector3 normal;
  // Without a direction there is no ray, even from inside the circle, where IntersectRayCircle
  // alone would report a hit.
  return !M::IsZeroApproximate2D(d) && IntersectRayCircle(p, d, center, radius, t, normal);
}

bool FightPhysics2D::IntersectRayRay(const Vector3& p0, const Vector3& d0, const Vector3& p1, const Vector3& d1,
                                     float& t0, float& t1) {
  t0 = t1 = 0;
  const float turn = M::Det2D(d0, d1);
  // Parallel rays count as not meeting, even on the same line, and both results stay 0.
  if (turn == 0) return false;
  t0 = M::Det2D(p1 - p0, d1) / turn;
  t1 = M::Det2D(p1 - p0, d0) / turn;
  return t0 >= 0 && t1 >= 0;
}

bool FightPhysics2D::IntersectRaySegment(const Vector3& p, const Vector3& d, const Vector3& a, const Vector3& b,
                                         float& t, Vector3& normal) {
  t = 0;
  normal = {};
  const Vector3 edge = b - a, way = a - p;
  const float turn = M::Det2D(d, edge), offset = M::Det2D(way, d);
  // The ray runs parallel to the segment, or one of the two has no length. Only a segment on the
  // ray's own line, with offset 0, can then be met, and end on.
  if (turn == 0) {
    if (offset != 0) return false;
    const float squared = M::SqrMagnitude2D(d);
    float near = M::Dot2D(d, way) / squared, far = M::Dot2D(d, b - p) / squared;
    // Orders the ends by distance: from p = (0, 0) with d = (2, 0), a = (10, 0) and b = (6, 0)
    // give 5 and 3, and the hit is at 3.
    if (M::Dot2D(d, edge) < 0) std::swap(near, far);
    // The negated comparison also catches the NaN that a zero d produces, for which far >= 0 is
    // false too.
    if (!(near >= 0)) return far >= 0;  // starts on the segment
    t = near;
    normal = Normalized({-d.x, 0, -d.z});
    return true;
  }
  // The position of the hit between a, at 0, and b, at 1.
  const float place = offset / turn;
  if (place < 0 || place > 1) return false;
  t = M::Det2D(way, edge) / turn;
  // Of the two perpendiculars of the edge, the sign of turn selects the one that points against d.
  normal = Normalized(turn > 0 ? Vector3{-edge.z, 0, edge.x} : Vector3{edge.z, 0, -edge.x});
  return t >= 0;
}

bool FightPhysics2D::IntersectRayTriangle(const Vector3& p, const Vector3& d, const Vector3& a, const Vector3& b,
                                          const Vector3& c, float& t, Vector3& normal) {
  normal = {};
  t = 0;
  // Such a start leaves the normal zero, whereas the circle and the box supply one.
  if (IsPointInTriangle(p, a, b, c)) return true;
  t = Unlimited;
  const auto meet = [&](const Vector3& u, const Vector3& v) {
    float edgeT;
    Vector3 edgeNormal;
    // Each edge writes to its own locals, so a miss cannot spoil the nearest hit so far. At a
    // shared corner the edge tried first wins.
    if (!IntersectRaySegment(p, d, u, v, edgeT, edgeNormal) || edgeT >= t) return;
    t = edgeT;
    normal = edgeNormal;
  };
  meet(a, b);
  meet(b, c);
  meet(c, a);
  return t < Unlimited;
}

bool FightPhysics2D::IntersectRayCircle(const Vector3& p, const Vector3& d, const Vector3& center, float radius,
                                        float& t, Vector3& normal) {
  t = 0;
  normal = {};
  const Vector3 way = p - center;
  const float outside = M::SqrMagnitude2D(way) - radius * radius;
  if (outside <= 0) {
    // The normal points outwards from the center, or along Forward if the ray starts right on it.
    normal = M::Normalized2D(way, Forward);
    return true;
  }
  const float away = M::Dot2D(d, way), squared = M::SqrMagnitude2D(d);
  // A start outside that moves away can never hit. The check for a zero d also protects the
  // division by squared.
  if (away > 0 || squared == 0) return false;
  const float discriminant = away * away - squared * outside;
  if (discriminant < 0) return false;
  // The smaller root is where the ray enters; max keeps rounding from making it negative. From
  // (-5, 0) with d = (2, 0) against radius 3 around the origin, away is -10, outside 16 and the
  // discriminant 36, so t = (10 - 6) / 4 = 1.
  t = std::max(0.0f, -away - std::sqrt(discriminant)) / squared;
  normal = M::Normalized2D(way + d * t);
  return true;
}

// Intersects the spans of t in which the ray is between the two x faces and between the two z
// faces. From (-1, -2) with d = (1, 1) against the box from (0, 0) to (2, 2), these are 1 to 3 and
// 2 to 4, so it enters at t = 2 through the lower z face.
bool FightPhysics2D::IntersectRayAABB(const Vector3& p, const Vector3& d, const Vector3& amin, const Vector3& amax,
                                      float& t, Vector3& normal) {
  t = 0;
  normal = {};
  Vector3 face;
  float enter = 0, leave = Unlimited;
  for (float Vector3::* axis : {&Vector3::x, &Vector3::z}) {
    // A ray parallel to these faces never crosses them, so its position alone decides, and the
    // division by 0 is avoided.
    if (d.*axis == 0) {
      if (p.*axis < amin.*axis || p.*axis > amax.*axis) return false;
      continue;
    }
    const float low = (amin.*axis - p.*axis) / d.*axis, high = (amax.*axis - p.*axis) / d.*axis;
    if (std::min(low, high) > enter) {
      enter = std::min(low, high);
      face = {};
      // If low exceeds high, the ray moves down this axis and enters through the upper face.
      face.*axis = low > high ? 1.0f : -1.0f;
    }
    leave = std::min(leave, std::max(low, high));
    // As enter starts at 0, this also rejects a box that lies wholly behind the start.
    if (enter > leave) return false;
  }
  if (face == Vector3{}) {  // starts inside: take the nearest face
    const float left = p.x - amin.x, right = amax.x - p.x, back = p.z - amin.z, front = amax.z - p.z;
    if (std::min(left, right) <= std::min(back, front))
      face = left < right ? -Right : Right;
    else
      face = back < front ? -Forward : Forward;
  }
  t = enter;
  normal = face;
  return true;
}

bool FightPhysics2D::IntersectRayOBB(const Vector3& p, const Vector3& d, const Vector3& center, float halfWidth,
                                     float halfHeight, const Vector3& zAxis, float& t, Vector3& normal) {
  const Vector3 corner{halfWidth, 0, halfHeight};
  // A unit axis makes ToBox a pure rotation, so t still counts in lengths of d.
  const Vector3 along = M::Normalized2D(zAxis, Forward);
  const bool isHit = IntersectRayAABB(ToBox(p - center, along), ToBox(d, along), -corner, corner, t, normal);
  normal = FromBox(normal, along);
  return isHit;
}

bool FightPhysics2D::IntersectMovingCircleCircle(const Vector3& centerA, float radiusA, const Vector3& vA,
                                                 const Vector3& centerB, float radiusB, float& t, Vector3& normal) {
  // A hit beyond the end of the move returns false but leaves its t and normal filled in.
  return IntersectRayCircle(centerA, vA, centerB, radiusA + radiusB, t, normal) && t <= 1;
}

bool FightPhysics2D::IntersectMovingCircleAABB(const Vector3& center, float radius, const Vector3& v,
                                               const Vector3& amin, const Vector3& amax, float& t, Vector3& normal) {
  // The ray test reads only x and z, so the y of reach has no effect.
  const Vector3 reach{radius, radius, radius};
  return IntersectRayAABB(center, v, amin - reach, amax + reach, t, normal) && t <= 1;
}

bool FightPhysics2D::IntersectMovingCircleOBB(const Vector3& circleCenter, float circleRadius, const Vector3& v,
                                              const Vector3& obbCenter, float obbHalfWidth, float obbHalfHeight,
                                              const Vector3& obbZAxis, float& t, Vector3& normal) {
  return IntersectRayOBB(circleCenter, v, obbCenter, obbHalfWidth + circleRadius, obbHalfHeight + circleRadius,
                         obbZAxis, t, normal) &&
         t <= 1;
}

}  // namespace Mordane

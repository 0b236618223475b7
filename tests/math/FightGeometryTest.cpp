#include "Common.h"
#include "mordane/engine/math/Random.h"
#include "mordane/math/FightPhysics2D.h"
#include "mordane/math/Ratio.h"

using namespace Mordane;
using M = FightMathUtils;
using P = FightPhysics2D;

namespace {

constexpr Vector3 Zero;

}  // namespace

TEST(FightMath, KeepsTheRulesOfNumbers) {
  EXPECT_EQ(M::Clamp(5, 10, 0), 10);
  for (const auto& [a, ratio, result] : {std::tuple{-3, 0, -3},
                                         {7, -5000, 3},
                                         {-7, -5000, -3},
                                         {100, 2500, 125},
                                         {2'000'000'000, 10000, INT32_MAX},
                                         {-2'000'000'000, 10000, INT32_MIN}})
    EXPECT_EQ(RaisedBy(a, ratio), result) << a << ' ' << ratio;
  for (const auto& [angle, result] : {std::pair{-360.0f, 360.0f}, {360.0f, 0.0f}, {-90.0f, 270.0f}, {725.0f, 5.0f}})
    EXPECT_EQ(M::AngleNormalize(angle), result);
  EXPECT_TRUE(M::IsApproximate(1000, 1000.0005f));
  EXPECT_FALSE(M::IsApproximate(0.001f, 0.0011f));
  EXPECT_TRUE(M::IsZeroApproximate(0.0f));
  EXPECT_FALSE(M::IsZeroApproximate(1e-30f));
}

TEST(FightMath, IgnoresHeight) {
  const Vector3 tall{0, 5, 0}, other{1, 2, 3};
  EXPECT_EQ(M::Normalized2D(tall), Zero);
  EXPECT_EQ(M::Normalized2D(tall, other), other);
  EXPECT_EQ(M::Normalized(tall, other), Up);
  EXPECT_EQ(M::Normalized(tall, other, 25.5f), other);
  EXPECT_EQ(M::Angle2D(tall, other), 0);
  EXPECT_TRUE(M::IsWithin2D(tall, {3, -2, 4}, 5));
  EXPECT_FALSE(M::IsWithin2D(tall, {3, -2, 4}, 4.99f));
  EXPECT_EQ(M::Lerp01({0, 0, 0}, {2, 4, 6}, 0.5f), other);
  EXPECT_EQ(M::Lerp01({0, 0, 0}, {2, 4, 6}, 7), (Vector3{2, 4, 6}));
}

TEST(FightMath, TurnsFromXTowardsZ) {
  ExpectNear(M::Rotate2D({1, 7, 0}, 90), {0, 7, 1});
  ExpectNear(M::Rotate2D(Forward, -90), Right);
  EXPECT_FLOAT_EQ(M::Angle2DSigned(Right, Forward), 90);
  EXPECT_FLOAT_EQ(M::Angle2DSigned(Forward, Right), -90);
  ExpectNear(M::Rotate2D({0, 1, 2}, Right, {-1, 0, 0}), {0, 1, -2});  // opposite directions are half a turn apart
  const Vector3 near = M::Rotate2D(Forward, 30);
  ExpectNear(M::Rotate2D(Forward, near, 1000), near);
  ExpectNear(M::Rotate2D(near, Forward, 10), M::Rotate2D(Forward, 20));
}

TEST(FightMath, BouncesOffSurfaces) {
  ExpectNear(M::Reflect2D({0, 0, 3}, {0, 0, -1}), -Forward);
  ExpectNear(M::Reflect2D({1, 0, 1}, {0, 0, -1}), Normalized({1, 0, -1}));
  for (const Vector3& normal : {Forward, Right, Zero}) EXPECT_EQ(M::Reflect2D({0, 0, 3}, normal), (Vector3{0, 0, 3}));
}

TEST(FightPhysics, KnowsWhatLiesInside) {
  const Vector3 a{0, 0, 0}, b{4, 0, 0}, c{0, 0, 4};
  EXPECT_TRUE(P::IsPointInTriangle({1, 9, 1}, a, b, c));
  EXPECT_TRUE(P::IsPointInTriangle({2, 0, 2}, a, c, b));  // on an edge, with the corners in the other order
  EXPECT_TRUE(P::IsPointInTriangle({9, 0, 0}, a, b, c));  // on the line through the first two corners
  EXPECT_FALSE(P::IsPointInTriangle({3, 0, 2}, a, b, c));
  EXPECT_TRUE(P::IsPointInSegment({1, 0, 3}, b, c));
  EXPECT_FALSE(P::IsPointInSegment({5, 0, -1}, b, c));

  const Vector3 east = Right;  // a box 2 wide and 6 long towards +x
  EXPECT_TRUE(P::IsPointInOBB({4, 0, 1}, {1, 0, 0}, 1, 3, east));
  EXPECT_FALSE(P::IsPointInOBB({1, 0, 2}, {1, 0, 0}, 1, 3, east));
  EXPECT_FLOAT_EQ(P::SqrDistPointOBB({7, 0, 5}, {1, 0, 0}, 1, 3, east), 9 + 16);
  ExpectNear(P::ClosestPtPointOBB({7, 0, 5}, {1, 2, 0}, 1, 3, east), {4, 2, 1});
  EXPECT_TRUE(P::TestCircleOBB({7, 0, 5}, 5, {1, 0, 0}, 1, 3, east));
  EXPECT_FALSE(P::TestCircleAABB({7, 0, 5}, 4.99f, {-2, 0, -1}, {4, 0, 1}));
}

TEST(FightPhysics, MeasuresSectors) {
  const Vector3 rim = M::Rotate2D(Forward * 3, 45);
  EXPECT_TRUE(P::IsPointInSector(rim, Zero, 3.001f, Forward, 45.001f));
  EXPECT_TRUE(P::TestCircleSector({0, 0, 0}, 0.1f, Zero, 3, Forward, 1));
  EXPECT_TRUE(P::TestCircleSector({0, 0, -3.5f}, 0.6f, Zero, 3, Forward, 180.1f));
  // A circle beside the sector touches it if the radius reaches the sector's straight edge.
  for (const float side : {-1.0f, 1.0f}) {
    const Vector3 center{2 * side, 0, 0};
    EXPECT_TRUE(P::TestCircleSector(center, 1.42f, Zero, 3, Forward, 45));
    EXPECT_FALSE(P::TestCircleSector(center, 1.41f, Zero, 3, Forward, 45));
  }
  EXPECT_FALSE(P::TestCircleSector({0, 0, -1}, 0.9f, Zero, 3, Forward, 45));
  EXPECT_FALSE(P::TestCircleSector({0, 0, 5}, 1.9f, Zero, 3, Forward, 45));
}

TEST(FightPhysics, CrossesSegments) {
  const Vector3 a{0, 0, 0}, b{4, 0, 4};
  EXPECT_TRUE(P::TestSegmentSegment(a, b, {0, 0, 4}, {4, 0, 0}));
  EXPECT_FALSE(P::TestSegmentSegment(a, b, b, {9, 0, 0}));
  EXPECT_FALSE(P::TestSegmentSegment(a, b, {0, 0, 4}, {1.9f, 0, 2.1f}));
  EXPECT_TRUE(P::TestSegmentAABB(a, b, {1, 0, 1}, {2, 0, 9}));
  EXPECT_FALSE(P::TestSegmentAABB(a, b, {2, 0, 0}, {4, 0, 1.9f}));  // the box overlaps only the segment's bounding box
  const Vector3 diagonal = Normalized({1, 0, 1});
  EXPECT_TRUE(P::TestSegmentOBB({0, 0, 1}, {1, 0, 0}, {3, 0, 3}, 1, 4, diagonal));
  EXPECT_FALSE(P::TestSegmentOBB({0, 0, 0}, {1, 0, 0}, {3, 0, 3}, 1, 3, diagonal));
  EXPECT_TRUE(P::TestSegmentTriangle({-1, 0, 1}, {9, 0, 1}, a, b, {0, 0, 4}));
  EXPECT_FALSE(P::TestSegmentTriangle({2, 0, 0}, {5, 0, 3}, a, b, {0, 0, 4}));
  EXPECT_TRUE(P::TestCircleCapsule({2, 0, -2}, 1, a, {4, 0, 0}, 1));
  EXPECT_FALSE(P::TestCircleCapsule({5, 0, -2}, 1, a, {4, 0, 0}, 1));
}

// The closest point lies in the shape, and no sampled point of the shape is closer.
TEST(FightPhysics, FindsTheClosestPoint) {
  Random random(1);
  const auto draw = [&] { return Vector3{random.Range(-4.0f, 4.0f), 0, random.Range(-4.0f, 4.0f)}; };
  for (int round = 0; round < 300; ++round) {
    const Vector3 a = draw(), b = round < 30 ? a : draw(), c = draw(), p = draw();
    const Vector3 inTriangle = P::ClosestPtPointTriangle(p, a, b, c), onSegment = P::ClosestPtPointSegment(p, a, b);
    EXPECT_NEAR(M::SqrDistance2D(p, onSegment), P::SqrDistPointSegment(p, a, b), 1e-3f);
    float leastTriangle = 1000, leastSegment = 1000, toAnswer = 1000;
    for (float u = 0; u <= 1; u += 1 / 64.0f) {
      leastSegment = std::min(leastSegment, M::Distance2D(p, Lerp(a, b, u)));
      for (float v = 0; v <= 1 - u; v += 1 / 64.0f) {
        const Vector3 sample = a + (b - a) * u + (c - a) * v;
        leastTriangle = std::min(leastTriangle, M::Distance2D(p, sample));
        toAnswer = std::min(toAnswer, M::Distance2D(inTriangle, sample));
      }
    }
    EXPECT_NEAR(M::Distance2D(p, onSegment), leastSegment, 0.1f);
    EXPECT_NEAR(M::Distance2D(p, inTriangle), leastTriangle, 0.15f);
    EXPECT_LT(toAnswer, 0.15f);
  }
}

// The ray is outside the shape until t and inside just after t. The normal points against the ray.
TEST(FightPhysics, MeetsShapesWhereTheyBegin) {
  Random random(2);
  const auto draw = [&] { return Vector3{random.Range(-4.0f, 4.0f), 0, random.Range(-4.0f, 4.0f)}; };
  int hits = 0;
  for (int round = 0; round < 3000; ++round) {
    const Vector3 p = draw() * 2, d = draw(), a = draw(), b = draw(), c = draw(), axis = M::Normalized2D(draw());
    float t = -1;
    Vector3 normal;
    bool isHit = false;
    std::function<bool(const Vector3&)> contains;
    if (round % 3 == 0) {
      isHit = P::IntersectRayCircle(p, d, a, 2, t, normal);
      contains = [&](const Vector3& q) { return P::IsPointInCircle(q, a, 2); };
    } else if (round % 3 == 1) {
      isHit = P::IntersectRayOBB(p, d, a, 1, 3, axis, t, normal);
      contains = [&](const Vector3& q) { return P::IsPointInOBB(q, a, 1, 3, axis); };
    } else {
      isHit = P::IntersectRayTriangle(p, d, a, b, c, t, normal);
      contains = [&](const Vector3& q) { return P::IsPointInTriangle(q, a, b, c); };
    }
    const float end = isHit ? t - 0.01f : 20.0f;
    for (float s = 0; s < end; s += 0.05f) EXPECT_FALSE(contains(p + d * s)) << round << ' ' << s;
    if (!isHit || t == 0) continue;
    ++hits;
    EXPECT_NEAR(Length(normal), 1, 1e-4f);
    EXPECT_LT(Dot(normal, d), 0);
    EXPECT_TRUE(contains(p + d * t - normal * 0.002f)) << round;
  }
  EXPECT_GT(hits, 300);
}

TEST(FightPhysics, ARayFromInsideHitsAtOnce) {
  float t = -1;
  Vector3 normal;
  EXPECT_TRUE(P::IntersectRayCircle({0, 0, 1}, Right, Zero, 2, t, normal));
  EXPECT_EQ(std::pair(t, normal), std::pair(0.0f, Forward));
  EXPECT_TRUE(P::IntersectRayCircle({0, 3, 0}, Zero, Zero, 2, t, normal));
  EXPECT_EQ(std::pair(t, normal), std::pair(0.0f, Forward));
  const struct {
    Vector3 start, normal;
  } cases[] = {{{-1, 0, 0}, -Right}, {{1, 0, 0}, Right}, {{0, 0, 1.5f}, Forward}, {{1, 0, -1}, Right}};
  for (const auto& [start, face] : cases) {
    EXPECT_TRUE(P::IntersectRayAABB(start, Forward, {-2, 0, -2}, {2, 0, 2}, t, normal));
    EXPECT_EQ(std::pair(t, normal), std::pair(0.0f, face));
  }
  EXPECT_FALSE(P::IntersectRayAABB({3, 0, -9}, Forward, {-2, 0, -2}, {2, 0, 2}, t, normal));
  EXPECT_TRUE(P::IntersectRayTriangle({1, 0, 1}, Right, Zero, {4, 0, 0}, {0, 0, 4}, t, normal));
  EXPECT_EQ(std::pair(t, normal), std::pair(0.0f, Zero));
}

TEST(FightPhysics, RunsAlongASegment) {
  const Vector3 a{2, 0, 0}, b{4, 0, 0};
  const struct {
    Vector3 start, way;
    bool isHit;
    float t;
    Vector3 normal;
  } cases[] = {{{0, 0, 0}, Right * 2, true, 1, -Right}, {{6, 0, 0}, -Right, true, 2, Right},
               {{3, 0, 0}, Right, true, 0, Zero},       {{5, 0, 0}, Right, false, 0, Zero},
               {{0, 0, 1}, Right, false, 0, Zero},      {{3, 0, -2}, Forward, true, 2, -Forward},
               {{3, 0, 2}, -Forward, true, 2, Forward}, {{5, 0, -2}, Forward, false, 0, Zero}};
  for (const auto& [start, way, isHit, t, normal] : cases)
    for (const auto& [end1, end2] : {std::pair{a, b}, {b, a}}) {
      float foundT = -1;
      Vector3 foundNormal;
      EXPECT_EQ(P::IntersectRaySegment(start, way, end1, end2, foundT, foundNormal), isHit);
      EXPECT_FLOAT_EQ(foundT, t);
      ExpectNear(foundNormal, normal);
    }
}

TEST(FightPhysics, MovesCirclesOneStep) {
  float t = -1;
  Vector3 normal;
  EXPECT_TRUE(P::IntersectMovingCircleCircle(Zero, 1, {0, 0, 2}, {0, 0, 4}, 1, t, normal));  // touch at the end
  EXPECT_EQ(t, 1);
  EXPECT_FALSE(P::IntersectMovingCircleCircle(Zero, 1, {0, 0, 1.9f}, {0, 0, 4}, 1, t, normal));
  EXPECT_TRUE(P::IntersectMovingCircleCircle(Zero, 1, Right, {0, 0, 2}, 1, t, normal));  // touch at the start
  EXPECT_EQ(t, 0);
  // The test grows the box by the circle's radius and keeps its corners square. At a rounded corner, t would be larger.
  EXPECT_TRUE(P::IntersectMovingCircleAABB({-1.9f, 0, -9}, 1, {0, 0, 10}, {-1, 0, 0}, {1, 0, 2}, t, normal));
  EXPECT_FLOAT_EQ(t, 0.8f);
  EXPECT_TRUE(P::IntersectMovingCircleOBB({-1.9f, 0, -9}, 1, {0, 0, 10}, {0, 0, 1}, 1, 1, Right, t, normal));
  EXPECT_FLOAT_EQ(t, 0.8f);
  EXPECT_FALSE(P::IntersectMovingCircleOBB({-2.1f, 0, -9}, 1, {0, 0, 10}, {0, 0, 1}, 1, 1, Right, t, normal));
}

TEST(FightPhysics, CrossesRays) {
  float t0 = -1, t1 = -1;
  EXPECT_TRUE(P::IntersectRayRay(Zero, Right * 2, {4, 0, -3}, Forward, t0, t1));
  EXPECT_EQ(std::pair(t0, t1), std::pair(2.0f, 3.0f));
  EXPECT_FALSE(P::IntersectRayRay(Zero, Right, {4, 0, -3}, -Forward, t0, t1));
  EXPECT_FALSE(P::IntersectRayRay(Zero, Right, {4, 0, -3}, Right, t0, t1));
  EXPECT_TRUE(P::TestRayCircle(Zero, Right, {5, 0, 1}, 1));
  EXPECT_FALSE(P::TestRayCircle(Zero, -Right, {5, 0, 1}, 1));
  EXPECT_FALSE(P::TestRayCircle(Zero, Zero, Zero, 1));
}

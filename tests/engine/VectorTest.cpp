#include "Common.h"
#include "mordane/engine/math/Vector.h"

using namespace Mordane::Engine;

namespace {

// Checks where the rotation `q` turns the three axes.
void ExpectAxes(const Quaternion& q, const Vector3& right, const Vector3& up, const Vector3& forward) {
  ExpectNear(q * Right, right);
  ExpectNear(q * Up, up);
  ExpectNear(q * Forward, forward);
}

}  // namespace

TEST(Vector, TurnsLeftHanded) {
  ExpectAxes(Quaternion::AngleAxis(90, Up), -Forward, Up, Right);
  ExpectAxes(Quaternion::AngleAxis(90, Right * 3), Right, Forward, -Up);
  ExpectAxes(Quaternion::AngleAxis(90, Forward), Up, -Right, Forward);
  ExpectAxes(Quaternion::Euler({90, 90, 90}), Right, Forward, -Up);  // turns about z, then x, then y
  const Quaternion q = Quaternion::Euler({20, -130, 75});
  ExpectNear(Inverse(q) * (q * Vector3{1, 2, 3}), {1, 2, 3});
}

TEST(Vector, ReadsEulerAnglesBack) {
  const struct {
    Vector3 set, read;
  } cases[] = {
      {{0, 0, 0}, {0, 0, 0}},        {{30, 200, 100}, {30, 200, 100}}, {{-20, -90, -5}, {340, 270, 355}},
      {{120, 0, 0}, {60, 180, 180}}, {{90, 30, 10}, {90, 20, 0}},      {{-90, 30, 10}, {270, 40, 0}},
  };
  for (const auto& [set, read] : cases) ExpectNear(Quaternion::Euler(set).EulerAngles(), read, 0.05f);
}

TEST(Vector, LooksAlongADirection) {
  EXPECT_EQ(Quaternion::LookRotation({}), Quaternion());
  ExpectAxes(Quaternion::LookRotation(Right * 5), -Forward, Up, Right);
  ExpectAxes(Quaternion::LookRotation(Forward, Right), -Up, Right, Forward);
  // An object that looks straight up or down keeps its right side.
  ExpectAxes(Quaternion::LookRotation(Up), Right, -Forward, Up);
  ExpectAxes(Quaternion::LookRotation(-Up), Right, Forward, -Up);
  ExpectAxes(Quaternion::LookRotation(Right, Right), -Forward, Up, Right);
  // These directions reach every branch that computes a rotation from its axes.
  for (const Vector3& forward : {Vector3{1, 2, 3}, Vector3{1, 2, -3}, Vector3{-1, -4, -1}, Vector3{0, 0, -1}})
    for (const Vector3& up : {Up, -Up, Vector3{1, 0.1f, 0}, Vector3{-1, 0.1f, 0}}) {
      const Quaternion q = Quaternion::LookRotation(forward, up);
      ExpectNear(q * Forward, Normalized(forward));
      EXPECT_GT(Dot(q * Up, up), 0);
      EXPECT_NEAR(Dot(q * Right, up), 0, 1e-5f);
    }
}

TEST(Vector, BlendsRotationsTheShortWay) {
  const Quaternion from = Quaternion::Euler({0, 350, 0}), to = Quaternion::Euler({0, 30, 0});
  for (const auto& [t, degrees] : {std::pair{-1.0f, 350.0f}, {0.25f, 0.0f}, {0.5f, 10.0f}, {2.0f, 30.0f}})
    ExpectNear(Slerp(from, to, t) * Forward, Quaternion::AngleAxis(degrees, Up) * Forward);
}

TEST(Vector, MovesAndMeasures) {
  ExpectNear(MoveTowards({1, 0, 0}, {1, 3, 4}, 2.5f), {1, 1.5f, 2});
  EXPECT_EQ(MoveTowards({1, 0, 0}, {1, 3, 4}, 9), (Vector3{1, 3, 4}));
  EXPECT_EQ(MoveTowards(Up, Up, 0), Up);
  EXPECT_FLOAT_EQ(Angle({0, 0, 3}, {-1, 0, -1}), 135);
  EXPECT_EQ(Angle({}, Up), 0);
}

#include "Common.h"
#include "mordane/engine/physics/Navigation.h"
#include "mordane/engine/script/ScriptState.h"
#include "mordane/fight/Vector3Extension.h"

using namespace Mordane;

TEST(Vector3Extension, TurnsAndCenters) {
  const Vector3 turned = Vector3Extension::RotateDirection(90, {0, 2, 1});
  EXPECT_LT(Distance(turned, {1, 2, 0}), 1e-5f);
  EXPECT_EQ(Vector3Extension::GetHorizontalCenterPoint({{0, 7, 0}, {2, 1, 4}}), (Vector3{1, 7, 2}));
  EXPECT_THROW(Vector3Extension::GetHorizontalCenterPoint({}), std::out_of_range);
}

TEST(Vector3Extension, FindsWalkableGround) {
  Navigation::LimitOpenGround({{{0, 0, 0}, {4, 0, 4}, 1}});
  const Vector3 start{1, 0, 1};
  ExpectNear(Vector3Extension::GetNearestNavMeshPos(start, {6, 0, 2}, -1), {4, 0, 2});
  EXPECT_EQ(Vector3Extension::GetNearestNavMeshPos(start, {6, 0, 2}, 1), start);  // the mesh has another area
  EXPECT_EQ(Vector3Extension::GetNearestNavMeshPos({9, 0, 2}, {10, 0, 2}, -1), (Vector3{9, 0, 2}));  // mesh too far
  ExpectNear(Vector3Extension::GetNearestNavMeshPos({9, 0, 2}, -1), {4, 0, 2});
  EXPECT_EQ(Vector3Extension::GetNearestNavMeshPos({15, 0, 2}, -1), (Vector3{15, 0, 2}));
  Navigation::LimitOpenGround({});
}

TEST(Vector3Extension, ServesScripts) {
  ScriptState scripts([](std::string_view) { return std::nullopt; });
  scripts.Register(Types<Vector3Extension, ColorExtension>());
  scripts.RunText(R"(
    local v = Mordane.Vector3Extension
    local a, b = {x = 0, y = 5, z = 0}, {x = 3, y = -2, z = 4}
    assert(v.HorizontalDistance(a, b) == 5 and v.HorizontalDistanceSqr(a, b) == 25 and v.DistanceSqr(a, b) == 74)
    assert(v.HorizontalCross({x = 0, y = 0, z = 1}, {x = 1, y = 0, z = 0}) == -1)
    assert(v.IsPointInOBB(b, a, 4, 3, {x = 1, y = 0, z = 0}))
    assert(v.GetNearestNavMeshPos(b, 1).x == 3)
    assert(Mordane.ColorExtension.TryParseHtmlString("red").r == 1))",
                  "test");
}

TEST(ColorExtension, ReadsHtmlColors) {
  const struct {
    const char* text;
    Color color;
  } cases[] = {
      {"#ff000033", {1, 0, 0, 0.2f}}, {"#03F", {0, 0.2f, 1, 1}}, {"#03f0", {0, 0.2f, 1, 0}}, {"#FFFF00", {1, 1, 0, 1}},
      {"Yellow", {1, 1, 0, 1}},       {"", {0, 0, 0, 0}},        {"#12", {0, 0, 0, 0}},      {"#12345g", {0, 0, 0, 0}},
      {"ff0000", {0, 0, 0, 0}},       {"#", {0, 0, 0, 0}},
  };
  for (const auto& [text, color] : cases) EXPECT_EQ(ColorExtension::TryParseHtmlString(text), color) << text;
}

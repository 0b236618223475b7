#include "Common.h"
#include "mordane/engine/objects/Tween.h"
#include "mordane/engine/objects/World.h"

using namespace Mordane::Engine;

TEST(Tween, MovesAndTurnsOverScaledTime) {
  World::Clear();
  SceneObject& parent = SceneObject::Create("parent");
  parent.SetLocalPosition({10, 0, 0});
  SceneObject& moved = SceneObject::Create("moved", &parent);
  SceneObject& turned = SceneObject::Create("turned");
  SceneObject& lost = SceneObject::Create("lost");
  std::string done;
  Tween::MoveLocal(moved, {0, 4, 0}, 1, [&] { done += "m"; });
  const int turn = Tween::RotateAround(turned, Forward, 90, 1, [&] { done += "t"; });
  Tween::Move(lost, {0, 4, 0}, 1, [&] { done += "never"; });
  World::Step(0.5f);
  EXPECT_EQ(moved.GetLocalPosition(), (Vector3{0, 2, 0}));
  EXPECT_LT(Distance(turned.GetRight(), Normalized(Vector3{1, 1, 0})), 1e-5f);
  lost.Destroy();
  Tween::Cancel(turn, true);
  EXPECT_EQ(done, "t");
  World::Step(0.6f);
  EXPECT_EQ(moved.GetLocalPosition(), (Vector3{0, 4, 0}));
  EXPECT_EQ(done, "tm");
  Tween::Move(moved, {0, 0, 0}, 0.1f);
  World::Step(0.1f);
  EXPECT_EQ(moved.GetPosition(), Vector3{});
  World::Clear();
}

TEST(Tween, ACallbackCanStopOtherTweens) {
  World::Clear();
  SceneObject& object = SceneObject::Create("moved");
  SceneObject& other = SceneObject::Create("other");
  std::string done;
  int cancelled = 0;
  Tween::Move(object, {1, 0, 0}, 1, [&] {
    done += "first";
    Tween::Cancel(cancelled, false);
    other.Destroy();
  });
  cancelled = Tween::Move(object, {1, 0, 0}, 1, [&] { done += "cancelled"; });
  Tween::Move(other, {1, 0, 0}, 1, [&] { done += "destroyed"; });
  World::Step(1);
  EXPECT_EQ(done, "first");
  World::Clear();
}

#include "Common.h"
#include "mordane/engine/objects/World.h"
#include "mordane/engine/physics/Navigation.h"

namespace {

using namespace Mordane::Engine;

struct NavigationTest : testing::Test {
  ~NavigationTest() override {
    World::Clear();
    Navigation::LimitOpenGround({});
  }
  PathAgent& agent = SceneObject::Create("Agent").AddComponent<PathAgent>();
  SceneObject& object = agent.GetSceneObject();

  void Walk(const Vector3& destination, int frames) {
    agent.SetDestination(destination);
    for (int i = 0; i < frames; ++i) World::Step(0.1f);
  }
};

TEST_F(NavigationTest, SamplesTheNearestPointOfTheWantedAreas) {
  EXPECT_EQ(Navigation::Sample({3, 8, 4}, 10), Vector3(3, 0, 4));
  EXPECT_EQ(Navigation::Sample({3, 11, 4}, 10), std::nullopt) << "the ground is too far below";
  Navigation::LimitOpenGround({{{0, 0, 0}, {10, 0, 10}, 0}, {{20, 0, 0}, {30, 0, 10}, 3}});
  EXPECT_EQ(Navigation::Sample({12, 0, 5}, 9), Vector3(10, 0, 5));
  EXPECT_EQ(Navigation::Sample({12, 0, 5}, 9, 1 << 3), Vector3(20, 0, 5));
  EXPECT_EQ(Navigation::Sample({12, 0, 5}, 7, 1 << 3), std::nullopt);
}

TEST_F(NavigationTest, AgentsWalkStraightAtTheirSpeedAndTurnOnTheWay) {
  agent.speed = 5;
  agent.angularSpeed = 450;
  object.SetPosition({0, 2, 0});
  Walk({3, 0, 0}, 1);
  ExpectNear(object.GetPosition(), {0.5f, 2, 0});
  ExpectNear(object.GetForward(), Normalized({1, 0, 1}));
  Walk({3, 0, 0}, 4);
  ExpectNear(object.GetPosition(), {2.5f, 2, 0});
  ExpectNear(object.GetForward(), Right);

  agent.Halt();
  Walk({3, 0, 0}, 2);
  ExpectNear(object.GetPosition(), {2.5f, 2, 0});
  agent.Go();
  World::Step(0.3f);
  ExpectNear(object.GetPosition(), {3, 2, 0});
  object.SetPosition({1, 0, 0});  // after a push, the agent does not walk back
  World::Step(0.1f);
  ExpectNear(object.GetPosition(), {1, 0, 0});
}

TEST_F(NavigationTest, AgentsKeepToTheirAreas) {
  Navigation::LimitOpenGround({{{0, 0, 0}, {10, 0, 2}, 0}, {{0, 0, 2}, {10, 0, 10}, 1}});
  agent.speed = 10;
  agent.areaMask = 1;
  Walk({3, 0, 6}, 50);
  ExpectNear(object.GetPosition(), {3, 0, 2});
  EXPECT_TRUE(agent.IsOnMesh());
  agent.areaMask = Navigation::AllAreas;
  Walk({3, 0, 6}, 9);
  ExpectNear(object.GetPosition(), {3, 0, 6});
  agent.Warp({3, 0, 12});
  EXPECT_FALSE(agent.IsOnMesh());
}

}  // namespace

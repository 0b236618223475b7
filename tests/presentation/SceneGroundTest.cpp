/*
 * Builds small scenes of planes, cubes and terrain, moves an agent, a player or a camera target
 * through them by stepping the world, and checks where they end up or what is shown. In the
 * walking tests tagged shapes come first, Build then makes the mesh from them, Walker warps an
 * agent onto it and Walk steers it. The expected stopping points are the edges of the shapes less
 * a rim of about half a metre that the mesh leaves free.
 */
#include "mordane/engine/math/Random.h"
#include "mordane/engine/objects/Animator.h"
#include "mordane/engine/render/Primitives.h"
#include "mordane/engine/ui/InputDevices.h"
#include "mordane/presentation/scene/LocalNavMeshBuilder.h"
#include "mordane/presentation/scene/SceneLod.h"
#include "mordane/presentation/scene/SceneRoaming.h"
#include "mordane/presentation/scene/SceneTerrain.h"
#include "shared/CameraStage.h"
#include "shared/FightFixture.h"

using namespace Mordane;

namespace {

class SceneGroundTest : public FightFixture {
 protected:
  static SceneObject& Shape(PrimitiveType type, const Vector3& position, const Vector3& scale,
                            SceneObject* parent = nullptr) {
    SceneObject& object = SceneObject::Create("shape", parent);
    object.SetLocalPosition(position);
    object.localScale = scale;
    object.AddComponent<MeshRenderer>().mesh = Primitives::MakeMesh(type);
    return object;
  }
  // The plane mesh is 10 m wide at scale 1, hence the division: a width of 30 gives scale 3 and
  // reaches 15 m to each side.
  static void Floor(const Vector3& position, float width, float depth) {
    Shape(PrimitiveType::Plane, position, {width / 10, 1, depth / 10}).AddComponent<NavMeshSourceTag>();
  }
  static LocalNavMeshBuilder& Build() { return SceneObject::Create("builder").AddComponent<LocalNavMeshBuilder>(); }
  static PathAgent& Walker(const Vector3& position) {
    auto& agent = SceneObject::Create("walker").AddComponent<PathAgent>();
    agent.speed = 10;
    agent.Warp(position);
    return agent;
  }
  // Sends the agent to `destination` and returns where it stands after five seconds.
  static Vector3 Walk(PathAgent& agent, const Vector3& destination, std::function<void(const Vector3&)> watch = {}) {
    agent.SetDestination(destination);
    // At the speed of 10 set by Walker, 100 steps of 0.05 s allow 50 m, so an agent that ends
    // short of its goal was held up, not slow.
    for (int i = 0; i < 100; ++i) {
      World::Step(0.05f);
      if (watch) watch(agent.GetSceneObject().GetPosition());
    }
    return agent.GetSceneObject().GetPosition();
  }
};

TEST_F(SceneGroundTest, WalkersGoAroundWallsAndKeepOffTheRim) {
  Floor({0, 3, 0}, 30, 30);
  Shape(PrimitiveType::Cube, {0, 4.5f, 0}, {1.4f, 3, 16}).AddComponent<NavMeshSourceTag>();
  LocalNavMeshBuilder& builder = Build();
  ExpectNear(*Navigation::Sample({5, 4, 5}, 2), {5, 3, 5}, 0.01f);
  // The floor ends at x = 15 and the mesh about 0.6 m before it. From x = 25 that is 10.6 m,
  // inside a radius of 11 but outside the 10 of the next check.
  ExpectNear(*Navigation::Sample({25, 3, 5}, 11), {14.4f, 3, 5}, 0.25f);
  EXPECT_FALSE(Navigation::Sample({25, 3, 5}, 10));
  EXPECT_FALSE(Navigation::Sample({0, 3, 0}, 1)) << "inside the wall";

  PathAgent& agent = Walker({-5, 3, 1});
  Vector3 last{-5, 3, 1};
  const Vector3 end = Walk(agent, {5, 0, 1}, [&](const Vector3& position) {
    EXPECT_TRUE(std::abs(position.x) > 0.9f || std::abs(position.z) > 8.2f) << position.x << ' ' << position.z;
    // One step covers 10 * 0.05 = 0.5 m; a longer one would be a jump. std::exchange returns the
    // previous position while it stores the new one.
    EXPECT_LE(Distance(std::exchange(last, position), position), 0.501f);
  });
  ExpectNear(end, {5, 3, 1}, 0.01f);
  agent.SetDestination({-5, 3, 1});
  World::Step(5);  // one long frame leads around the wall, too
  ExpectNear(agent.GetSceneObject().GetPosition(), {-5, 3, 1}, 0.01f);
  agent.Warp({25, 3, 0});
  EXPECT_FALSE(agent.IsOnMesh());

  builder.SetEnabled(false);
  EXPECT_EQ(Navigation::Sample({25, 3, 5}, 10), Vector3(25, 0, 5)) << "the open ground again";
}

TEST_F(SceneGroundTest, WalkersStayOnHillyGroundAndReachTheirGoals) {
  Random dice(5);
  SceneObject& ground = SceneObject::Create("ground");
  const Ref<TerrainData> data = ground.AddComponent<Terrain>().terrainData = New<TerrainData>();
  data->size = {20, 3, 20};
  data->resolution = 11;
  for (int i = 0; i < 11 * 11; ++i) data->heights.push_back(dice.Range(0.0f, 1.0f));
  ground.AddComponent<NavMeshSourceTag>();
  Build();
  World::Step(0.05f);
  // Two points of the 20 m square are at most about 28.3 m apart, so a radius of 30 finds a point
  // as long as there is a mesh. Braces evaluate from left to right, which keeps the order of the
  // rolls fixed.
  const auto anywhere = [&] { return *Navigation::Sample({dice.Range(0.0f, 20.0f), 1, dice.Range(0.0f, 20.0f)}, 30); };
  PathAgent& agent = Walker(anywhere());
  int reached = 0;
  for (int i = 0; i < 100; ++i) {
    const Vector3 goal = anywhere();
    if (Distance(Navigation::FindPath(agent.GetSceneObject().GetPosition(), goal).back(), goal) > 1)
      continue;  // it can't be reached
    ExpectNear(Walk(agent, goal), goal, 0.1f);
    ++reached;
  }
  // Without this count the test would pass even if all goals were skipped as out of reach.
  EXPECT_GT(reached, 10);
}

TEST_F(SceneGroundTest, ABakeOpensABridgeForThoseWhoMayUseItsArea) {
  Floor({-10, 0, 0}, 10, 10);
  Floor({10, 0, 0}, 10, 10);
  SceneObject& group = SceneObject::Create("bridges");
  SceneObject& bridge = Shape(PrimitiveType::Plane, {}, {-1, 1, 0.4f}, &group);  // the negative scale mirrors it
  bridge.AddComponent<LocalNavMeshSourceTag>().Area = 31;
  bridge.SetActive(false);
  LocalNavMeshBuilder& builder = Build();
  PathAgent& agent = Walker({-10, 0, 0});
  const Vector3 across{10, 0, 0};
  EXPECT_NEAR(Walk(agent, across).x, -5.6, 0.25);

  Lua(R"(local find = Engine.SceneObject.Find
         find("builder"):GetComponent("LocalNavMeshBuilder"):AddNavMeshSourceTag(find("bridges")))");
  InputDevices::FeedKey(KeyCode::B, true);
  // The mask 1 allows area 0 and bars the bridge in area 31. The agent may now come closer to the
  // floor's edge at -5 than before, since the bridge joins it there and leaves no rim.
  agent.areaMask = 1;
  EXPECT_LT(Walk(agent, across).x, -4.9f);
  EXPECT_FALSE(bridge.IsActive());
  agent.areaMask = Navigation::AllAreas;
  ExpectNear(Walk(agent, across), across, 0.01f);

  bridge.SetLocalPosition({bridge.GetLocalPosition().x, bridge.GetLocalPosition().y, 20});
  builder.Bake();
  EXPECT_TRUE(Navigation::Sample({}, 0.1f)) << "it is in the mesh already";
  // With true the old mesh still answers until the next world step. The following test passes
  // false and relies on the new mesh at once.
  builder.UpdateNavMesh(true);
  EXPECT_TRUE(Navigation::Sample({}, 0.1f));
  World::Step(0.05f);
  EXPECT_FALSE(Navigation::Sample({}, 0.1f));
}

TEST_F(SceneGroundTest, OnlyGentleGroundInsideTheBoxIsWalkable) {
  SceneObject& hill = SceneObject::Create("hill");
  hill.SetPosition({0, 0, -100});
  const Ref<TerrainData> data = hill.AddComponent<Terrain>().terrainData = New<TerrainData>();
  data->size = {20, 20, 200};
  data->resolution = 3;
  // Each row runs along x and gives 0, 5 and 20 m at x = 0, 10 and 20. The first half climbs at
  // about 27 degrees and can be walked, the second at about 56 degrees and can't, so the agent
  // stops near 9.5.
  data->heights = {0, 0.25f, 1, 0, 0.25f, 1, 0, 0.25f, 1};
  hill.AddComponent<NavMeshSourceTag>();
  LocalNavMeshBuilder& builder = Build();
  builder.GetSceneObject().SetPosition({13, 2.5f, -7});
  // The centre is rounded down, not to the nearest step: 13 becomes 8 although 16 is closer. In z
  // the box reaches from -8 to 32, and the rim leaves the 31.4 below.
  EXPECT_EQ(builder.QuantizedBounds().center, Vector3(8, 2, -8));
  builder.UpdateNavMesh(false);
  PathAgent& agent = Walker({1, 0.5f, 0});
  ExpectNear(Walk(agent, {6, 3, 0}), {6, 3, 0}, 0.2f);
  EXPECT_NEAR(Walk(agent, {15, 12, 0}).x, 9.5, 0.3);
  EXPECT_NEAR(Walk(agent, {6, 3, 60}).z, 31.4, 0.3);

  data->resolution = 1 << 30;
  EXPECT_THROW(builder.UpdateNavMesh(false), std::runtime_error);
  // A build that throws must leave the former mesh in place, with the agent on it.
  EXPECT_TRUE(agent.IsOnMesh());
}

TEST_F(SceneGroundTest, ACarvingObstacleIsCutOutWhereItRests) {
  Floor({}, 20, 20);
  Build();
  auto& obstacle = SceneObject::Create("rock").AddComponent<PathObstacle>();
  obstacle.size = {4, 2, 4};
  const auto isFree = [](float x) {
    World::Step(0.2f);
    return Navigation::Sample({x, 0, 0}, 1).has_value();
  };
  EXPECT_TRUE(isFree(0));
  obstacle.carves = true;
  EXPECT_FALSE(isFree(0));
  obstacle.GetSceneObject().SetPosition({5, 0, 0});
  obstacle.isBox = false;
  obstacle.radius = 2;
  // Each call lets 0.2 s pass, and && keeps them in order. The old hole closes in the first step
  // after the move, but the new one is cut later, once the obstacle has rested: it is missing
  // after 0.6 s and there after 0.8 s.
  EXPECT_TRUE(isFree(0) && isFree(5) && isFree(5));
  EXPECT_FALSE(isFree(5));
  obstacle.Destroy();
  EXPECT_TRUE(isFree(5));
}

TEST_F(SceneGroundTest, KeysWalkAPlayerThroughTheScene) {
  auto& roaming = SceneObject::Create("roaming").AddComponent<SceneRoaming>();
  roaming.GetSceneObject().SetPosition({1, 50, 1});
  SceneObject& player = *(roaming.Player = &SceneObject::Create("player"));
  auto& animator = player.AddComponent<Animator>();
  (animator.controller = New<AnimatorController>())->states = {{"idle", 1, {}, "", 0}, {"run", 1, {}, "", 0}};
  const auto hold = [](bool isDown) {
    for (const KeyCode key : {KeyCode::A, KeyCode::D}) InputDevices::FeedKey(key, isDown);
    for (int i = 0; i < 3; ++i) World::Step(0.05f);
  };
  hold(true);
  EXPECT_EQ(animator.GetState(), NameHash("run"));
  hold(false);
  EXPECT_EQ(animator.GetState(), NameHash("idle"));
  // The player starts on the ground below the roaming object and covers 2.7 m in three steps of
  // 0.05 s, which is 18 m per second along a direction of length 1.
  ExpectNear(player.GetPosition(), Vector3{1, 0, 1} + Vector3{0.525322f, 0, 0.8509035f} * 2.7f);
  ExpectNear(Camera::GetMain()->GetSceneObject().GetPosition(), player.GetPosition() + Vector3{30, 43, -30});
}

TEST_F(SceneGroundTest, SceneryShowsOnlyNearTheTarget) {
  SceneObject& scenery = SceneObject::Create("scenery");
  const auto add = [&](float x, float z, float width) {
    return Shape(PrimitiveType::Cube, {x, 0, z}, {width, 1, width}, &scenery).GetComponent<Renderer>();
  };
  // The tree divides the scene into quarters of 512 m, and these further, down to 32 m at the last layer. The two
  // objects of each pair stand close together, so that the tree divides their quarter down to the last layer.
  const Renderer* all[] = {add(10, 10, 1),  add(11, 11, 1),  add(512, 10, 1),
                           add(512, 11, 1), add(60, 60, 50), add(2000, 0, 1)};
  auto& lod = scenery.AddComponent<SceneLodManager>();
  lod.SceneLodRoot = &scenery;
  lod.SceneRectSize = {1024, 1024};
  lod.SceneViewSize = 20;
  AddCameras();
  auto& view = AddCameraState<CameraState_TimelineOnly>(1, "view");
  const auto shownAt = [&](const Vector3& target) {
    view.SetFocusPosition(target);
    World::Step(0.05f);
    std::string shown;
    for (const Renderer* renderer : all) shown += renderer->IsEnabled() ? 'x' : '.';
    return shown;
  };
  EXPECT_EQ(shownAt({10, 0, 10}), "......") << "the camera follows nothing";
  CameraManager::GetInstance()->SwitchCameraState(1, true);
  // The view is 20 m wide, so from x = 502 it just touches 512 and shows nothing there. At 506 it
  // would reach 516, but 4 m are too little and the change in height does not count; 507 is 5 m on
  // and shows the pair. From 120 the view begins at 110, beyond the wide block's edge at 85, yet
  // the block shows because its part of the tree is larger than itself. The object at 2000 lies
  // outside the 1024 m square and stays hidden.
  const std::pair<Vector3, const char*> walk[] = {
      {{10, 0, 10}, "xx..x."},  {{120, 0, 120}, "....x."},
      {{502, 0, 10}, "......"}, {{506, 90, 10}, "......"},  // the target moved less than 5 m, so nothing changes
      {{507, 0, 10}, "..xx.."}, {{2000, 0, 0}, "......"}};
  for (const auto& [target, shown] : walk) EXPECT_EQ(shownAt(target), shown) << target.x;
}

TEST_F(SceneGroundTest, ScriptsLayPitsAndObstacles) {
  // Obstacles and pits are numbered in one sequence, and Clear does not restart it: the circle
  // added from Lua below gets 3.
  EXPECT_EQ(SceneTerrain::AddObstacleCircle({10, 5, 0}, 2), 0);
  EXPECT_EQ(SceneTerrain::AddRecessedRectangle({}, {}, {4, 0, 2}), 1);
  const int wall = SceneTerrain::AddObstacleRectangle({20, 0, 0}, Quaternion::AngleAxis(90, Up), {10, 0, 1});
  // The pit's upper edges belong to it and its lower ones don't; the height of 9 is ignored.
  for (const auto& [x, z, isIn] : {std::tuple{2.0f, 0.0f, true}, {-2, 0, false}, {0, 1, true}, {0, -1, false}})
    EXPECT_EQ(SceneTerrain::IsOnRecessedArea({x, 9, z}), isIn) << x << ' ' << z;
  EXPECT_TRUE(SceneTerrain::IntersectRecessedAreaLine({}, {3, 0, 0}));
  // What counts is crossing the pit's edge: the line to x = 3 leaves it at 2, the one to x = 1
  // stays inside.
  EXPECT_FALSE(SceneTerrain::IntersectRecessedAreaLine({}, {1, 0, 0}));
  // The circle spans x from 8 to 12. A move into it is blocked, one from its centre outwards is
  // not. The wall's 10 m side is turned onto z, so it blocks at z = 4 but not at 6.
  const std::tuple<Vector3, Vector3, bool> moves[] = {{{5, 0, 0}, {9, 0, 0}, true},    {{5, 0, 0}, {7, 0, 0}, false},
                                                      {{10, 0, 0}, {15, 0, 0}, false}, {{5, 0, 0}, {-5, 0, 0}, false},
                                                      {{5, 0, 3}, {15, 0, 3}, false},  {{15, 0, 4}, {25, 0, 4}, true},
                                                      {{15, 0, 6}, {25, 0, 6}, false}};
  for (const auto& [from, to, isBlocked] : moves)
    EXPECT_EQ(SceneTerrain::IntersectObstacleLine(from, to), isBlocked) << from.x << ' ' << to.x;
  SceneTerrain::RemoveObstacle(wall);
  EXPECT_FALSE(SceneTerrain::IntersectObstacleLine({15, 0, 4}, {25, 0, 4}));
  // The point at x = 9 lies past the end at 1, yet its distance is 5, the root of 9 + 16, because
  // the line is taken as endless. A line of no length counts as a point.
  Lua(R"(local terrain = Mordane.SceneTerrain
         terrain.Clear()
         assert(not terrain.IsOnRecessedArea({0, 0, 0}) and terrain.AddObstacleCircle({0, 0, 0}, 1) == 3)
         assert(terrain.LineSegmentsIntersect({0, 0, 0}, {1, 0, 1}, {1, 0, 1}, {2, 0, 0}))
         assert(not terrain.LineSegmentsIntersect({0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}))
         assert(terrain.DistancePointLine({9, 3, 4}, {0, 0, 0}, {1, 0, 0}) == 5)
         assert(terrain.DistancePointLine({0, 3, 4}, {0, 0, 0}, {0, 0, 0}) == 5))");
}

}  // namespace

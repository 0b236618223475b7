#include "Common.h"
#include "mordane/engine/Application.h"
#include "mordane/engine/objects/World.h"
#include "mordane/engine/physics/Physics.h"
#include "mordane/engine/render/Primitives.h"

using namespace Mordane::Engine;

namespace {

class PhysicsTest : public testing::Test {
 protected:
  PhysicsTest() {
    World::Clear();
    Application::simulatesPhysics = true;
  }
  ~PhysicsTest() override {
    Application::simulatesPhysics = false;
    World::Clear();
  }
  template <class T>
  static T& Add(const std::string& name, const Vector3& position, SceneObject* parent = nullptr) {
    SceneObject& object = SceneObject::Create(name, parent);
    object.SetPosition(position);
    return object.AddComponent<T>();
  }
  static void Run(float seconds) {
    for (float time = 0; time < seconds - 0.01f; time += 0.02f) World::Step(0.02f);
  }
};

TEST_F(PhysicsTest, PrimitivesFaceOutwardsAndTheirMeshesFallOntoAMeshFloor) {
  Primitives::Create(PrimitiveType::Plane);
  for (const auto& [type, halfHeight] : {std::pair{PrimitiveType::Cube, 0.5f},
                                         {PrimitiveType::Sphere, 0.5f},
                                         {PrimitiveType::Cylinder, 1.0f},
                                         {PrimitiveType::Capsule, 1.0f}}) {
    const Ref<Mesh> mesh = Primitives::MakeMesh(type);
    SCOPED_TRACE(mesh->name);
    const auto corner = [&](size_t i) { return ElementAt(mesh->vertices, mesh->triangles[i]); };
    for (size_t i = 0; i < mesh->triangles.size(); i += 3)
      ASSERT_GE(Dot(Cross(corner(i + 1) - corner(i), corner(i + 2) - corner(i)), corner(i)), -1e-6f);
    SceneObject& object = Add<RigidBody>("falling", {1, 2, -2}).GetSceneObject();
    object.AddComponent<MeshCollider>().sharedMesh = mesh;
    Run(0.7f);
    EXPECT_NEAR(object.GetPosition().y, halfHeight, 0.1);
    object.DestroyImmediate();
  }
}

}  // namespace

TEST_F(PhysicsTest, BodiesFallOntoWhatStands) {
  BoxCollider& ground = Add<BoxCollider>("Ground", {0, -1, 0});
  ground.size = {10, 1, 10};
  ground.GetSceneObject().localScale = {1, 2, 1};
  auto& ball = Add<SphereCollider>("Ball", {0, 3, 0});
  auto& kept = Add<SphereCollider>("Kept", {3, 3, 0});
  for (SphereCollider* one : {&ball, &kept}) one->GetSceneObject().AddComponent<RigidBody>();
  kept.GetSceneObject().GetComponent<RigidBody>()->isKinematic = true;
  Run(2);
  EXPECT_NEAR(ball.GetSceneObject().GetPosition().y, 0.5f, 0.05f);
  EXPECT_EQ(kept.GetSceneObject().GetPosition().y, 3);

  ground.SetEnabled(false);
  Run(1);
  EXPECT_LT(ball.GetSceneObject().GetPosition().y, -3);
  ball.GetSceneObject().SetPosition({0, 100, 0});
  ball.GetSceneObject().GetComponent<RigidBody>()->SetEnabled(false);
  Run(1);
  EXPECT_EQ(ball.GetSceneObject().GetPosition().y, 100);
}

TEST_F(PhysicsTest, AForceActsForOneStepHoweverLongTheFrame) {
  auto& body = Add<RigidBody>("Ball", {});
  body.GetSceneObject().AddComponent<SphereCollider>();
  body.mass = 20;
  body.AddForce({1000, 0, 0});
  World::Step(0.1f);
  const Vector3 before = body.GetSceneObject().GetPosition();
  World::Step(0.1f);
  const Vector3 position = body.GetSceneObject().GetPosition();
  EXPECT_NEAR((position.x - before.x) / 0.1f, 1000 * 0.02f / 20, 1e-3f);
  Application::simulatesPhysics = false;
  World::Step(0.1f);
  EXPECT_EQ(body.GetSceneObject().GetPosition(), position);
}

// An arm hangs on a fixed body and is pushed as far as it goes.
TEST_F(PhysicsTest, JointsHoldAndLimit) {
  struct Case {
    Vector3 push;
    float low, high, swing, degrees;
  };
  const Case cases[] = {{{0, 0, 1}, -40, 20, 0, 40},
                        {{0, 0, -1}, -40, 20, 0, 20},
                        {{1, 0, 0}, -40, 20, 0, 0},
                        {{1, 0, 0}, 0, 0, 30, 30},
                        {{-1, 0, 0}, 0, 0, 30, 30}};
  for (const auto& [push, low, high, swing, degrees] : cases) {
    auto& shoulder = Add<RigidBody>("Shoulder", {0, 5, 0});
    shoulder.isKinematic = true;
    auto& arm = Add<RigidBody>("Arm", {0, 5, 0}, &shoulder.GetSceneObject());
    auto& shape = arm.GetSceneObject().AddComponent<CapsuleCollider>();
    shape.center = {0, -0.5f, 0};
    shape.height = 1;
    shape.radius = 0.1f;
    auto& joint = arm.GetSceneObject().AddComponent<CharacterJoint>();
    joint.connectedBody = &shoulder;
    joint.lowTwistLimit = low;
    joint.highTwistLimit = high;
    joint.swingLimit = swing;
    for (int step = 0; step < 200; ++step) {
      arm.AddForce(push * 100);
      World::Step(0.02f);
    }
    ExpectNear(arm.GetSceneObject().GetPosition(), {0, 5, 0}, 0.02f);
    EXPECT_NEAR(Angle(-arm.GetSceneObject().GetUp(), -Up), degrees, 2) << push.x << push.z << low;
    shoulder.GetSceneObject().Destroy();
    World::Step(0.02f);
  }
}

TEST_F(PhysicsTest, RaysMeetTheFirstColliderOfTheirLayers) {
  BoxCollider& wall = Add<BoxCollider>("Wall", {0, 0, 5});
  wall.GetSceneObject().SetLayer(3);
  CapsuleCollider& tree = Add<CapsuleCollider>("Tree", {0, 0, 8});
  tree.direction = 2;
  tree.height = 4;
  struct Case {
    Vector3 direction;
    float length;
    int mask;
    const char* name;
    float distance;
  };
  const Case cases[] = {{{0, 0, 9}, 20, Physics::AllLayers, "Wall", 4.5f},
                        {{0, 0, 1}, 20, 1, "Tree", 6},
                        {{0, 0, 1}, 4, Physics::AllLayers, "", 0},
                        {{1, 0, 0}, 20, Physics::AllLayers, "", 0}};
  const auto check = [](const Case& c) {
    const auto hit = Physics::CastRay({}, c.direction, c.length, c.mask);
    EXPECT_EQ(hit ? hit->object->GetName() : "", c.name);
    if (hit) EXPECT_NEAR(hit->point.z, c.distance, 0.05f);
  };
  for (const Case& c : cases) check(c);
  wall.GetSceneObject().SetPosition({0, 3, 5});
  check({{0, 0, 1}, 20, Physics::AllLayers, "Tree", 6});
  tree.GetSceneObject().Destroy();
  check({{0, 0, 1}, 20, Physics::AllLayers, "", 0});
}

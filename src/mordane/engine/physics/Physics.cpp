/*
 * Keeps a Bullet simulation in line with the enabled components of the scene. Colliders and bodies
 * enter themselves in the solid of their object, joints in a list, and nothing is built until the
 * next fixed step or ray. Both begin with UpdateAll, which compares each solid with the values it
 * was built from, then rebuilds it, moves it or leaves it alone. A step goes on to make the joints
 * that are due, applies the forces, simulates, and writes the places of falling bodies back to
 * their objects.
 */
#include "mordane/engine/physics/Physics.h"

#include <btBulletDynamicsCommon.h>

#include "mordane/engine/Application.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/objects/World.h"
#include "mordane/engine/render/Layers.h"
#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Engine {

static btVector3 ToBullet(const Vector3& v) { return {v.x, v.y, v.z}; }
static Vector3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
static btQuaternion ToBullet(const Quaternion& q) { return {q.x, q.y, q.z, q.w}; }

// One object with its colliders and its body, as the simulation knows it.
struct Solid {
  explicit Solid(SceneObject& itsObject) : object(itsObject) {}

  SceneObject& object;
  std::vector<Collider*> colliders;
  RigidBody* body = nullptr;

  // The values from which `bullet` was made. It is made again when they change.
  std::vector<ColliderShape> builtShapes;
  Vector3 scale;
  float mass = -1;

  // The order of these three counts. Members are destroyed from the last to the first, so the body
  // goes before the compound it points to, and the compound before its children.
  std::vector<std::unique_ptr<btCollisionShape>> shapes;
  btCompoundShape whole;
  std::unique_ptr<btRigidBody> bullet;
  // Already scaled but not turned, so Place and WriteBack only have to rotate it.
  Vector3 center;  // of mass, relative to the object
  Vector3 position;
  Quaternion rotation;  // `position` and `rotation` as the simulation last saw them

  // Tells how the solid was last built, not what the component says now. After UpdateAll, true
  // also means that `body` is set.
  bool Falls() const { return mass > 0; }
  // Bullet puts the origin of a body at its center of mass, so the center is carried through the
  // object's transform. An unturned object at height 1 with a center 0.5 above it gives a body at
  // height 1.5.
  btTransform Place() const {
    const btTransform place(ToBullet(object.GetRotation()), ToBullet(object.GetPosition()));
    return btTransform(place.getBasis(), place(ToBullet(center)));
  }
};

struct Joint {
  CharacterJoint* component;
  std::unique_ptr<btGeneric6DofSpring2Constraint> bullet;
};

// The simulation. It holds what is enabled, in the order of enabling.
class PhysicsWorld {
 public:
  static PhysicsWorld& Get() {
    static PhysicsWorld& world = *new PhysicsWorld;  // never freed: solids may outlive other statics
    return world;
  }

  // Solids are allocated one by one, because Bullet keeps pointers to them and to their compound
  // while the vector grows.
  Solid& SolidOf(SceneObject& object) {
    if (Solid* solid = Find(&object)) return *solid;
    return *solids.emplace_back(new Solid(object));
  }
  Solid* Find(const SceneObject* object) const {
    const auto found = std::ranges::find_if(solids, [&](const auto& solid) { return &solid->object == object; });
    return found == solids.end() ? nullptr : found->get();
  }
  // Call this after a component has left. If it was the last one, the solid is freed and the
  // reference is dead.
  void DropIfEmpty(Solid& solid) {
    if (solid.body || !solid.colliders.empty()) return;
    TakeOut(solid);
    std::erase_if(solids, [&](const auto& one) { return one.get() == &solid; });
  }

  void Release(Joint& joint) {
    if (joint.bullet) world.removeConstraint(joint.bullet.get());
    joint.bullet.reset();
  }

  void Step();
  std::optional<Physics::Hit> CastRay(const Vector3& from, const Vector3& to, int layerMask);

  std::vector<Joint> joints;

 private:
  PhysicsWorld() {
    World::AddStep(World::Stage::FixedStep, [] {
      if (Application::simulatesPhysics) Get().Step();
    });
    world.getSolverInfo().m_numIterations = 50;  // many, since joined bodies are few and thrown hard
  }

  // Joints go first, since a constraint refers to both of its bodies. They stay in the list
  // without a constraint, and the next step makes them again.
  void TakeOut(Solid& solid) {
    if (!solid.bullet) return;
    for (Joint& joint : joints)
      if (joint.bullet && (&joint.bullet->getRigidBodyA() == solid.bullet.get() ||
                           &joint.bullet->getRigidBodyB() == solid.bullet.get()))
        Release(joint);
    world.removeRigidBody(solid.bullet.get());
    solid.bullet.reset();
  }
  void Update(Solid& solid);
  void Make(Solid& solid);
  void Make(Joint& joint);
  void UpdateAll() {
    for (const auto& solid : solids) Update(*solid);
  }
  void WriteBack();

  btDefaultCollisionConfiguration configuration;
  btCollisionDispatcher dispatcher{&configuration};
  btDbvtBroadphase broadphase;
  btSequentialImpulseConstraintSolver solver;
  btDiscreteDynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};
  std::vector<std::unique_ptr<Solid>> solids;
};

// Applies what the components have changed since the last update.
void PhysicsWorld::Update(Solid& solid) {
  const auto shape = [](const Collider* collider) { return collider->GetShape(); };
  // Bullet takes mass 0 for a body that forces can't move, so that stands for no body and for a
  // kinematic one. The lower bound keeps a falling body with mass 0 from turning into a fixed one.
  const float mass = solid.body && !solid.body->isKinematic ? std::max(solid.body->mass, 1e-3f) : 0;
  const Vector3 scale = solid.object.GetWorldScale();
  if (!solid.bullet || !std::ranges::equal(solid.colliders, solid.builtShapes, {}, shape) || mass != solid.mass ||
      scale != solid.scale) {
    solid.builtShapes.clear();
    std::ranges::transform(solid.colliders, std::back_inserter(solid.builtShapes), shape);
    solid.mass = mass;
    solid.scale = scale;
    Make(solid);
  } else if (solid.object.GetPosition() != solid.position || solid.object.GetRotation() != solid.rotation) {
    // A move alone keeps the body, and with it its velocity and its joints.
    solid.bullet->setWorldTransform(solid.Place());
    // Rays search the broadphase, which would otherwise hold the old bounds until the next step.
    world.updateSingleAabb(solid.bullet.get());
  }
  solid.position = solid.object.GetPosition();
  solid.rotation = solid.object.GetRotation();
}

// A mesh shape only points to its triangles, so this one owns them, in its first base.
struct OwnedTriangles {
  btTriangleMesh triangles;
};
// Bases are initialized in order, so `triangles` exists when Filled runs, and it is full before
// Bullet builds its search tree from it.
struct TriangleShape final : OwnedTriangles, btBvhTriangleMeshShape {
  explicit TriangleShape(const std::vector<btVector3>& corners)
      : btBvhTriangleMeshShape(Filled(triangles, corners), true) {}
  static btTriangleMesh* Filled(btTriangleMesh& mesh, const std::vector<btVector3>& corners) {
    for (size_t i = 0; i < corners.size(); i += 3) mesh.addTriangle(corners[i], corners[i + 1], corners[i + 2]);
    return &mesh;
  }
};

// Null for a mesh that is missing, broken or without triangles.
static std::unique_ptr<btCollisionShape> MakeMeshShape(const Mesh* mesh, const Solid& solid) {
  std::vector<btVector3> corners;
  if (mesh)
    Guard(solid.object.GetName(), [&] {
      CheckTriangles(*mesh);
      // One corner for each index, so two triangles give six corners even if they share vertices.
      // The scale is multiplied in here, and the shape itself stays unscaled.
      for (const int index : mesh->triangles)
        corners.push_back(ToBullet(ElementAt(mesh->vertices, index)) * ToBullet(solid.scale));
    });
  if (corners.empty()) return nullptr;
  // Bullet's triangle mesh shape is only for bodies that don't move by themselves, so a falling
  // one gets the hull. The hull copies the corners, while the triangles must be kept.
  if (solid.Falls()) return std::make_unique<btConvexHullShape>(corners[0].m_floats, static_cast<int>(corners.size()));
  return std::make_unique<TriangleShape>(corners);
}

// Expects a size that is scaled and not negative. Bullet wants half extents, radii, and for a
// capsule the distance between the centers of its ends. A capsule of size (1, 2, 1) along y gets
// radius 0.5 and length 1. If the scale makes it (1, 2, 3), the width of 3 exceeds the height, the
// length is held at 0, and a ball of radius 1.5 remains.
static std::unique_ptr<btCollisionShape> MakeShape(const ColliderShape& shape, const Vector3& size) {
  const float sizes[] = {size.x, size.y, size.z};
  const float width = std::max(sizes[(shape.axis + 1) % 3], sizes[(shape.axis + 2) % 3]);
  const float length = std::max(sizes[shape.axis] - width, 0.0f);  // between the centers of both ends
  switch (shape.kind) {
    // A ball can't be stretched, so the largest side decides: a size of (1, 2, 1) gives radius 1.
    case ColliderShape::Sphere: return std::make_unique<btSphereShape>(std::max({size.x, size.y, size.z}) / 2);
    case ColliderShape::Box: return std::make_unique<btBoxShape>(ToBullet(size / 2));
    case ColliderShape::Capsule:
      if (shape.axis == 0) return std::make_unique<btCapsuleShapeX>(width / 2, length);
      if (shape.axis == 2) return std::make_unique<btCapsuleShapeZ>(width / 2, length);
      return std::make_unique<btCapsuleShape>(width / 2, length);
    case ColliderShape::Triangles: break;
  }
  return nullptr;
}

// Joins the scaled shapes of all its colliders in one, whose origin is the center of them.
static void BuildShape(Solid& solid) {
  const auto scaled = [&](const Vector3& v) {
    return Vector3{v.x * solid.scale.x, v.y * solid.scale.y, v.z * solid.scale.z};
  };
  // A mirrored object has a negative scale. Extents drop the sign, while centers keep it and so
  // change sides.
  const auto size = [&](const ColliderShape& shape) {
    const Vector3 size = scaled(shape.size);
    return Vector3{std::abs(size.x), std::abs(size.y), std::abs(size.z)};
  };
  // The mean of all collider centers serves as center of mass. Colliders at heights 0 and 2 give
  // 1, and their shapes then sit at -1 and 1 in the compound. Without colliders it stays at the
  // object.
  solid.center = {};
  for (const ColliderShape& shape : solid.builtShapes)
    solid.center += scaled(shape.center) / static_cast<float>(solid.builtShapes.size());
  while (solid.whole.getNumChildShapes() > 0) solid.whole.removeChildShapeByIndex(0);
  // The old shapes may be freed only now, since the compound pointed to them until the loop above
  // removed them.
  solid.shapes.clear();
  for (const ColliderShape& shape : solid.builtShapes) {
    auto made =
        shape.kind == ColliderShape::Triangles ? MakeMeshShape(shape.mesh.Get(), solid) : MakeShape(shape, size(shape));
    if (!made) continue;
    solid.shapes.push_back(std::move(made));
    const btVector3 place = ToBullet(scaled(shape.center) - solid.center);
    solid.whole.addChildShape(btTransform(btQuaternion::getIdentity(), place), solid.shapes.back().get());
  }
}

void PhysicsWorld::Make(Solid& solid) {
  // Read before TakeOut frees the old body, so that a falling body keeps its motion when a
  // collider or its mass changes.
  const btVector3 velocity = solid.bullet ? solid.bullet->getLinearVelocity() : btVector3(0, 0, 0);
  const btVector3 turn = solid.bullet ? solid.bullet->getAngularVelocity() : btVector3(0, 0, 0);
  TakeOut(solid);
  BuildShape(solid);
  btVector3 inertia(0, 0, 0);
  if (solid.Falls()) solid.whole.calculateLocalInertia(solid.mass, inertia);
  // There is no motion state, so places are exchanged directly through the world transform, in
  // Update and WriteBack.
  btRigidBody::btRigidBodyConstructionInfo info(solid.mass, nullptr, &solid.whole, inertia);
  info.m_startWorldTransform = solid.Place();
  solid.bullet = std::make_unique<btRigidBody>(info);
  solid.bullet->setUserPointer(&solid);
  if (solid.Falls()) {
    // Bullet lets resting bodies fall asleep, and neither a force nor a new transform would wake
    // them here.
    solid.bullet->setActivationState(DISABLE_DEACTIVATION);
    solid.bullet->setLinearVelocity(velocity);
    solid.bullet->setAngularVelocity(turn);
  } else if (solid.body) {
    // This replaces the static flag that mass 0 brought. It has to happen before the body is
    // added, because the world then chooses its collision group by these flags.
    solid.bullet->setCollisionFlags(btCollisionObject::CF_KINEMATIC_OBJECT);
  }
  world.addRigidBody(solid.bullet.get());
}

// Called for each joint in every step, and does nothing once the constraint exists. A joint whose
// other body is enabled later is therefore made in the first step that finds both.
void PhysicsWorld::Make(Joint& joint) {
  const CharacterJoint& component = *joint.component;
  if (joint.bullet || !component.connectedBody) return;
  const Solid* own = Find(&component.GetSceneObject());
  const Solid* other = Find(&component.connectedBody->GetSceneObject());
  if (!own || !own->body || !other || !other->body) return;
  // The joint's frame, for both bodies. Its x is the joint's axis.
  const Quaternion turn = own->object.GetRotation();
  // LookRotation lays z along the axis, and the quarter turn about y then brings x there, because
  // Bullet's twist is the turn about x.
  const Quaternion axes =
      Quaternion::LookRotation(turn * component.axis, turn * component.swingAxis) * Quaternion::AngleAxis(-90, Up);
  const btTransform frame(ToBullet(axes), ToBullet(own->object.GetPosition()));
  // The frame is given relative to each body's center of mass. As the linear limits stay at
  // Bullet's default of zero, the two frames are held together at the object's place.
  joint.bullet = std::make_unique<btGeneric6DofSpring2Constraint>(*other->bullet, *own->bullet,
                                                                  other->bullet->getWorldTransform().inverse() * frame,
                                                                  own->bullet->getWorldTransform().inverse() * frame);
  const float swing = component.swingLimit * DegreesToRadians;
  // The library counts how the other body turns against this one, so the limits change their sign.
  joint.bullet->setAngularLowerLimit({-component.highTwistLimit * DegreesToRadians, -swing, -swing});
  // With the default limits of -20 and 70, the twist runs from -70 to 20 for Bullet. The swing is
  // symmetric, so its sign doesn't matter.
  joint.bullet->setAngularUpperLimit({-component.lowTwistLimit * DegreesToRadians, swing, swing});
  world.addConstraint(joint.bullet.get(), true);  // joined bodies overlap, so they must not collide
}

void PhysicsWorld::Step() {
  UpdateAll();
  // This has to follow UpdateAll, which makes the bodies that a joint refers to and takes away
  // joints whose body was rebuilt.
  for (Joint& joint : joints) Make(joint);
  // Taking the force also clears it, so it acts in this step only.
  for (const auto& solid : solids)
    if (solid->Falls()) solid->bullet->applyCentralForce(ToBullet(std::exchange(solid->body->force, {})));
  // With 0 substeps Bullet advances once by exactly this time, without splitting it or
  // interpolating.
  world.stepSimulation(Time::FixedDelta, 0);
  WriteBack();
}

void PhysicsWorld::WriteBack() {
  // Parents first, since they move their children.
  std::vector<std::pair<int, Solid*>> moved;
  for (const auto& solid : solids) {
    if (!solid->Falls()) continue;
    int depth = 0;
    for (const SceneObject* above = solid->object.GetParent(); above; above = above->GetParent()) ++depth;
    moved.emplace_back(depth, solid.get());
  }
  // A parent at depth 1 is placed before its child at depth 2. The other way round, moving the
  // parent would drag the child off the place it had just received.
  std::ranges::sort(moved, {}, [](const auto& one) { return one.first; });
  for (const auto& [depth, solid] : moved) {
    const btTransform& place = solid->bullet->getWorldTransform();
    const btQuaternion turn = place.getRotation();
    solid->object.SetRotation({turn.x(), turn.y(), turn.z(), turn.w()});
    // The reverse of Place: steps back from the center of mass to the origin of the object.
    solid->object.SetPosition(FromBullet(place(-ToBullet(solid->center))));
    // Read back from the object rather than taken from Bullet, because rounding may change the
    // values on the way. Any difference would look like a move to the next Update.
    solid->position = solid->object.GetPosition();
    solid->rotation = solid->object.GetRotation();
  }
}

std::optional<Physics::Hit> PhysicsWorld::CastRay(const Vector3& from, const Vector3& to, int layerMask) {
  // Rays may come between steps, and must meet what has been enabled, moved or changed since.
  UpdateAll();
  struct Closest : btCollisionWorld::ClosestRayResultCallback {
    using ClosestRayResultCallback::ClosestRayResultCallback;
    int layerMask = 0;
    static SceneObject& ObjectOf(const void* bullet) {
      return static_cast<Solid*>(static_cast<const btCollisionObject*>(bullet)->getUserPointer())->object;
    }
    // Replaces Bullet's own test of collision groups, so only the layer decides. Make has set the
    // user pointer that leads from a body to its solid.
    bool needsCollision(btBroadphaseProxy* proxy) const override {
      const SceneObject& object = ObjectOf(proxy->m_clientObject);
      return !object.IsDestroyed() && Layers::Contains(layerMask, object.GetLayer());
    }
  } closest(ToBullet(from), ToBullet(to));
  closest.layerMask = layerMask;
  world.rayTest(closest.m_rayFromWorld, closest.m_rayToWorld, closest);
  if (!closest.hasHit()) return {};
  return Physics::Hit{&Closest::ObjectOf(closest.m_collisionObject), FromBullet(closest.m_hitPointWorld)};
}

std::optional<Physics::Hit> Physics::CastRay(const Vector3& origin, const Vector3& direction, float length,
                                             int layerMask, SceneObject* hidden) {
  PhysicsWorld& world = PhysicsWorld::Get();
  // An object without a solid gets one for this ray only. Its enabled colliders are entered by
  // hand, and the UpdateAll in the cast builds the body.
  Solid* const guest = hidden && !world.Find(hidden) ? &world.SolidOf(*hidden) : nullptr;
  if (guest)
    for (const Ref<Component>& component : hidden->GetComponents())
      if (auto* collider = dynamic_cast<Collider*>(component.Get()); collider && collider->IsEnabled())
        guest->colliders.push_back(collider);
  const auto hit = world.CastRay(origin, origin + Normalized(direction) * length, layerMask);
  if (guest) {
    // DropIfEmpty frees only a solid without colliders. The hit stays valid, since it points to
    // the scene object and not to the solid.
    guest->colliders.clear();
    world.DropIfEmpty(*guest);
  }
  return hit;
}

ColliderShape MeshCollider::GetShape() const {
  const auto* const renderer = GetSceneObject().GetComponent<MeshRenderer>();
  // Without a mesh of its own and without a renderer the mesh is null, and the solid gets no shape
  // from this collider.
  return {ColliderShape::Triangles, center, {}, 1, sharedMesh || !renderer ? sharedMesh : renderer->mesh};
}

ColliderShape CapsuleCollider::GetShape() const {
  const float width = 2 * radius;
  // MakeShape uses the axis as an index into three sizes, so a direction of 5 has to become 2.
  const int axis = std::clamp(direction, 0, 2);
  return {ColliderShape::Capsule,
          center,
          {axis == 0 ? height : width, axis == 1 ? height : width, axis == 2 ? height : width},
          axis};
}

void Collider::OnEnable() { PhysicsWorld::Get().SolidOf(GetSceneObject()).colliders.push_back(this); }
void Collider::OnDisable() {
  Solid& solid = PhysicsWorld::Get().SolidOf(GetSceneObject());
  std::erase(solid.colliders, this);
  PhysicsWorld::Get().DropIfEmpty(solid);
}

void RigidBody::OnEnable() { PhysicsWorld::Get().SolidOf(GetSceneObject()).body = this; }
void RigidBody::OnDisable() {
  Solid& solid = PhysicsWorld::Get().SolidOf(GetSceneObject());
  // If colliders remain, the next Update finds mass 0 and rebuilds the solid as a fixed one.
  solid.body = nullptr;
  PhysicsWorld::Get().DropIfEmpty(solid);
}

void CharacterJoint::OnEnable() { PhysicsWorld::Get().joints.push_back({this, nullptr}); }
void CharacterJoint::OnDisable() {
  PhysicsWorld& world = PhysicsWorld::Get();
  const auto joint = std::ranges::find(world.joints, this, &Joint::component);
  // The constraint must leave the world before erasing the entry destroys it.
  world.Release(*joint);
  world.joints.erase(joint);
}

SCRIPT_CLASS(Physics,
             // Whether bodies fall, in the fixed steps. False at first.
             CLASS_FIELD_AS(autoSimulation, Application::simulatesPhysics),
             // Returns the object of the first collider that the ray hits, and the point, or null twice. The ray is
             // `length` meters long and meets the layers of the mask, or all.
             FUNCTION("CastRay", [](Vector3 origin, Vector3 direction, float length, std::optional<int> layerMask) {
               const auto hit = Physics::CastRay(origin, direction, length, layerMask.value_or(Physics::AllLayers));
               return std::tuple(hit ? hit->object : nullptr, hit ? std::optional(hit->point) : std::nullopt);
             }))

}  // namespace Mordane::Engine

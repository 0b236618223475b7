#pragma once
#include "mordane/engine/render/Renderer.h"

// Colliders, which rays can hit, and bodies that fall. Bodies move in the fixed steps, while
// Application::simulatesPhysics is true. A change to a component counts from the next step or ray on.
namespace Mordane::Engine {

// Colliders, which rays can hit, and bodies that fall.
class Physics {
 public:
  static constexpr int AllLayers = -1;
  struct Hit {
    SceneObject* object;
    Vector3 point;
  };
  // Returns the first collider that the ray hits on the layers of the mask, at most `length` away. Those of `hidden`
  // count even if that object is inactive.
  static std::optional<Hit> CastRay(const Vector3& origin, const Vector3& direction, float length,
                                    int layerMask = AllLayers, SceneObject* hidden = nullptr);
};
DESCRIBE_CLASS(Physics)

// A shape in the space of its object, with which it scales.
struct ColliderShape {
  enum Kind { Sphere, Box, Capsule, Triangles } kind;
  Vector3 center;
  Vector3 size;  // of a sphere or capsule: the width, and the length along its axis
  int axis = 1;  // 0 to 2: x, y, z
  Ref<Mesh> mesh = nullptr;
  bool operator==(const ColliderShape&) const = default;
};

// Makes its object solid. Without a rigid body the object stays where it is put.
class Collider : public Component {
 public:
  virtual ColliderShape GetShape() const = 0;
  void OnEnable() override;
  void OnDisable() override;

  Vector3 center;  // from the object
};
DESCRIBE(Collider, center)

// A solid ball.
class SphereCollider final : public Collider {
 public:
  ColliderShape GetShape() const override { return {ColliderShape::Sphere, center, Vector3{2, 2, 2} * radius}; }
  float radius = 0.5f;
};
DESCRIBE(SphereCollider, radius)

// A solid box, which turns with its object.
class BoxCollider final : public Collider {
 public:
  ColliderShape GetShape() const override { return {ColliderShape::Box, center, size}; }
  Vector3 size{1, 1, 1};
};
DESCRIBE(BoxCollider, size)

// A solid cylinder with round ends.
class CapsuleCollider : public Collider {
 public:
  ColliderShape GetShape() const override;
  float radius = 0.5f;
  float height = 2;   // including both round ends
  int direction = 1;  // its axis: 0 x, 1 y, 2 z
};
DESCRIBE(CapsuleCollider, radius, height, direction)

// The capsule of a character. It only moves with its object.
class CharacterController final : public CapsuleCollider {};
DESCRIBE(CharacterController)

// The triangles of a mesh, for ground and walls. On a falling body the shape is the convex hull around them.
class MeshCollider final : public Collider {
 public:
  ColliderShape GetShape() const override;
  Ref<Mesh> sharedMesh;  // null means the mesh of the renderer on its object
};
DESCRIBE(MeshCollider, sharedMesh)

// Lets its object fall, with the colliders on that object. Colliders of child objects stay separate.
class RigidBody final : public Component {
 public:
  void AddForce(const Vector3& added) { force += added; }  // for one step
  void OnEnable() override;
  void OnDisable() override;

  float mass = 1;            // in kilograms
  bool isKinematic = false;  // the body pushes others, but moves only where it is put

 private:
  friend class PhysicsWorld;
  Vector3 force;
};
DESCRIBE(RigidBody, mass, isKinematic)

// Joins the body of its object to another one, at the place of the object, like a hip. It turns about `axis`, and
// swings to the sides. The axes are those of the object when the joint is made.
class CharacterJoint final : public Component {
 public:
  void OnEnable() override;
  void OnDisable() override;

  Ref<RigidBody> connectedBody;
  Vector3 axis = Right, swingAxis = Forward;
  float lowTwistLimit = -20, highTwistLimit = 70;  // how far it turns about `axis`, in degrees
  float swingLimit = 30;                           // degrees to each side
};
DESCRIBE(CharacterJoint, connectedBody, axis, swingAxis, lowTwistLimit, highTwistLimit, swingLimit)

}  // namespace Mordane::Engine

#pragma once
#include "engine/render/Renderer.h"

// Solid things: what a ray meets, and bodies that fall. Bodies move in the fixed steps, while the application simulates
// physics. What is set in the components counts from the next step or ray on.
namespace engine {

class Physics {
 public:
  static constexpr int AllLayers = -1;
  struct Hit {
    SceneObject* object;
    Vector3 point;
  };
  // The first collider on the layers of the mask, at most `length` away. Those of the hidden object count as if it were
  // active.
  static std::optional<Hit> CastRay(const Vector3& origin, const Vector3& direction, float length,
                                    int layerMask = AllLayers, SceneObject* hidden = nullptr);
};
DESCRIBE_CLASS(Physics)

// A shape in the measures of its object, which scale with it.
struct ColliderShape {
  enum Kind { Sphere, Box, Capsule, Triangles } kind;
  Vector3 center;
  Vector3 size;  // of a sphere and a capsule: the width, and the length along its axis
  int axis = 1;  // 0 to 2: x, y, z
  Ref<Mesh> mesh = nullptr;
  bool operator==(const ColliderShape&) const = default;
};

// Makes its object solid. Without a rigid body it stands where it is put.
class Collider : public Component {
 public:
  virtual ColliderShape GetShape() const = 0;
  void OnEnable() override;
  void OnDisable() override;

  Vector3 center;
};
DESCRIBE(Collider, center)

class SphereCollider final : public Collider {
 public:
  ColliderShape GetShape() const override { return {ColliderShape::Sphere, center, Vector3{2, 2, 2} * radius}; }
  float radius = 0.5f;
};
DESCRIBE(SphereCollider, radius)

class BoxCollider final : public Collider {
 public:
  ColliderShape GetShape() const override { return {ColliderShape::Box, center, size}; }
  Vector3 size{1, 1, 1};
};
DESCRIBE(BoxCollider, size)

class CapsuleCollider : public Collider {
 public:
  ColliderShape GetShape() const override;
  float radius = 0.5f;
  float height = 2;   // with both ends
  int direction = 1;  // its axis: 0 x, 1 y, 2 z
};
DESCRIBE(CapsuleCollider, radius, height, direction)

// The capsule of a character, which goes where its object is put.
class CharacterController final : public CapsuleCollider {};
DESCRIBE(CharacterController)

// The triangles of a mesh, for ground and walls. On a body that falls it is the hull around them.
class MeshCollider final : public Collider {
 public:
  ColliderShape GetShape() const override;
  Ref<Mesh> sharedMesh;  // none: that of the renderer on its object
};
DESCRIBE(MeshCollider, sharedMesh)

// Lets its object fall, with the colliders on that object. Those of its children stand for themselves.
class RigidBody final : public Component {
 public:
  void AddForce(const Vector3& added) { force += added; }  // for one step
  Vector3 GetVelocity() const;
  void OnEnable() override;
  void OnDisable() override;

  float mass = 1;
  bool isKinematic = false;  // it pushes others, and goes only where it is put

 private:
  friend class PhysicsWorld;
  Vector3 force;
};
DESCRIBE(RigidBody, mass, isKinematic)

// Holds the body of its object to another one at its own place, like a hip. It turns about its axis, and sideways.
// Axes are those of its object, as they are when it begins.
class CharacterJoint final : public Component {
 public:
  void OnEnable() override;
  void OnDisable() override;

  Ref<RigidBody> connectedBody;
  Vector3 axis = Right, swingAxis = Forward;
  float lowTwistLimit = -20, highTwistLimit = 70;  // degrees
  float swingLimit = 30;                           // to each side
};
DESCRIBE(CharacterJoint, connectedBody, axis, swingAxis, lowTwistLimit, highTwistLimit, swingLimit)

}  // namespace engine

#pragma once
#include "Mordane.h"
#include "engine/objects/SceneObject.h"

// Widgets that move over the world.
namespace Mordane {

// Puts a widget where the main camera sees this point of the world. Nothing while there are no cameras.
void PlaceOver(SceneObject& widget, const Vector3& worldPoint);

// Stays over an object of the world, at the pace of the fixed steps.
class UIFollow : public Component {
 public:
  void FixedUpdate() override {
    if (FollowTarget) PlaceOver(GetSceneObject(), FollowTarget->GetPosition() + Offset);
  }

  Ref<SceneObject> FollowTarget;
  Vector3 Offset;  // in the world
};
DESCRIBE(UIFollow, FollowTarget, Offset)

// Lets a flying number veer off its direction by a random angle, while its digits stay upright.
class UIHud : public Component {
 public:
  void SetTargetDirection(Vector2 flyForward);

  void Update() override;

  int RandomAngleRange = 20;  // degrees to either side
  float rotateSpeed = 1;      // radians a second
  Ref<SceneObject> RotateTarget;
  std::vector<Ref<SceneObject>> CorrectTargets;  // kept upright

 private:
  void Face(const Vector3& direction) const;

  Vector3 targetDirection;
  bool isOpen = false;  // it is still turning
};
DESCRIBE_CLASS(UIHud)

}  // namespace Mordane

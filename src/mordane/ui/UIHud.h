#pragma once
#include "mordane/engine/objects/SceneObject.h"
#include "mordane/foundation/Modules.h"

// Widgets that move over the world.
namespace Mordane {

// Places a widget where the main camera sees this point of the world. Does nothing while the main or the UI camera is
// missing.
void PlaceOver(SceneObject& widget, const Vector3& worldPoint);

// Keeps its object over an object in the world. Follows in each fixed step.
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
  bool isOpen = false;  // whether it is still turning
};
DESCRIBE_CLASS(UIHud)

}  // namespace Mordane

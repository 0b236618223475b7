#pragma once
#include "mordane/engine/physics/Physics.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Gives the bones of a model bodies and joints, so that it falls like a doll.
class RagdollBuilder {
 public:
  static constexpr float Mass = 20;  // of the whole body
  // `type` is one of the known skeletons, from 0. Returns the pelvis. If the model has another skeleton, logs that and
  // returns null.
  static RigidBody* CreateRagdoll(SceneObject& root, int type);
};

}  // namespace Mordane

#pragma once
#include "mordane/engine/objects/SceneObject.h"
#include "mordane/foundation/Modules.h"

namespace Mordane::Engine {
class Animator;
}

namespace Mordane {

// What timelines and scripts do with models.
class ModelUtility {
 public:
  // Returns the first object of that name, from the root down, or the root itself if there is none.
  static SceneObject* GetMountPoint(SceneObject* root, std::string_view pointName, bool includeInactive = true);
  // Destroys all children, see SceneObject::Destroy; with `immediate` as DestroyImmediate does.
  static void ClearChildren(SceneObject* root, bool immediate);
  static void SetLayer(SceneObject& root, int layer, bool isIncludeChildren);
  static void SetAnimatorUnscaledTime(Animator& animator, bool isUnscaledTime);
};
DESCRIBE_CLASS(ModelUtility)

}  // namespace Mordane

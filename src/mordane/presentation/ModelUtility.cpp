/*
 * Finds, clears and changes objects in a model's tree, for C++ callers and, through the table at
 * the end, for scripts. Searches and layer changes go down the tree by recursion, and nothing is
 * kept between calls.
 */
#include "mordane/presentation/ModelUtility.h"

#include "mordane/engine/objects/Animator.h"
#include "mordane/engine/script/ScriptClass.h"

namespace Mordane {

// An inactive object hides its whole subtree if includeInactive is false. The search goes depth
// first, so a match deep below the first child wins over the second child itself.
static SceneObject* FindNamed(SceneObject& object, std::string_view name, bool includeInactive) {
  if (!includeInactive && !object.IsActiveInHierarchy()) return nullptr;
  if (object.GetName() == name) return &object;
  for (const Ref<SceneObject>& child : object.GetChildren())
    if (SceneObject* found = FindNamed(*child, name, includeInactive)) return found;
  return nullptr;
}

SceneObject* ModelUtility::GetMountPoint(SceneObject* root, std::string_view pointName, bool includeInactive) {
  // A null root gives null; an empty name skips the search and gives the root.
  SceneObject* found = root && !pointName.empty() ? FindNamed(*root, pointName, includeInactive) : nullptr;
  return found ? found : root;
}

void ModelUtility::ClearChildren(SceneObject* root, bool immediate) {
  if (!root) return;
  for (const Ref<SceneObject>& child : root->GetChildren())
    if (child) immediate ? child->DestroyImmediate() : child->Destroy();  // callbacks may have destroyed it already
}

void ModelUtility::SetLayer(SceneObject& root, int layer, bool isIncludeChildren) {
  root.SetLayer(layer);
  if (isIncludeChildren)
    for (const Ref<SceneObject>& child : root.GetChildren()) SetLayer(*child, layer, true);
}

void ModelUtility::SetAnimatorUnscaledTime(Animator& animator, bool isUnscaledTime) {
  animator.usesUnscaledTime = isUnscaledTime;
}

SCRIPT_CLASS(ModelUtility, OPERATION(ClearChildren), OPERATION(SetLayer), OPERATION(SetAnimatorUnscaledTime),
             FUNCTION("SetObjLayer",
                      [](SceneObject& object, int layer, bool isIncludeChildren) {
                        // The same operation as SetLayer, under a second name for scripts.
                        ModelUtility::SetLayer(object, layer, isIncludeChildren);
                      }),
             FUNCTION("GetMountPoint", [](SceneObject* root, std::string_view name, std::optional<bool> inactive) {
               // A script that leaves out the last argument searches inactive objects too.
               return ModelUtility::GetMountPoint(root, name, inactive.value_or(true));
             }))

}  // namespace Mordane

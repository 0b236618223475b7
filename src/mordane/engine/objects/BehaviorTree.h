#pragma once
#include <functional>
#include <string>

#include "mordane/engine/objects/SceneObject.h"

namespace Mordane::Engine {

// Behavior trees are named functions that decide what a character does. A BehaviorState calls its tree in each of its
// updates. Scripts can add their own: Engine.BehaviorTree.Register("Patrol", function(character) ... end)
class BehaviorTree {
 public:
  using Tick = std::function<void(Component& agent)>;
  // Replaces a tree of the same name, also for characters that run it.
  static void Register(const std::string& name, Tick tick);
  // Null if there is no such tree. The pointer stays valid.
  static const Tick* Find(const std::string& name);
};
DESCRIBE_CLASS(BehaviorTree)

}  // namespace Mordane::Engine

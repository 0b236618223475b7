#pragma once
#include <functional>
#include <string>

#include "engine/objects/SceneObject.h"

namespace engine {

// Behaviour trees are named functions that run once a tick for their agent. Scripts add theirs as well:
//   Engine.BehaviorTree.Register("Patrol", function(character) ... end)
class BehaviorTree {
 public:
  using Tick = std::function<void(Component& agent)>;
  static void Register(const std::string& name, Tick tick);  // replaces an older one, also for those who run it
  static const Tick* Find(const std::string& name);          // none when there is no such tree; valid for good
};
DESCRIBE_CLASS(BehaviorTree)

}  // namespace engine

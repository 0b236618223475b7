#pragma once
#include <functional>
#include <string>

#include "engine/Ref.h"

namespace engine {

// Behaviour trees are named functions that run once a tick for their agent; scripts can add to them.
class BehaviorTree {
 public:
  using Tick = std::function<void(Counted& agent)>;
  static void Register(const std::string& name, Tick tick);
  static const Tick* Find(const std::string& name);  // none when there is no such tree
};

}  // namespace engine

#include "mordane/engine/objects/BehaviorTree.h"

#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Engine {

static std::map<std::string, BehaviorTree::Tick>& Trees() {
  static std::map<std::string, BehaviorTree::Tick> trees;
  return trees;
}

void BehaviorTree::Register(const std::string& name, Tick tick) { Trees()[name] = std::move(tick); }
const BehaviorTree::Tick* BehaviorTree::Find(const std::string& name) {
  const auto found = Trees().find(name);
  return found == Trees().end() ? nullptr : &found->second;
}

SCRIPT_CLASS(BehaviorTree, OPERATION(Register))

}  // namespace Mordane::Engine

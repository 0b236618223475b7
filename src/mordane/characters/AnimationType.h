#pragma once
#include "mordane/engine/NameHash.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// The animations that the library plays by itself, as the hashes of their names.
struct AnimationType {
  static constexpr int Idle = NameHash("idle");
  static constexpr int Run = NameHash("run");
  static constexpr int Hit = NameHash("hit");
  static constexpr int Tremble = NameHash("tremble");
  static constexpr int RunBack = NameHash("run_back");
  static constexpr int Reload = NameHash("reload");
  static constexpr int Idle2 = NameHash("idle2");
  static constexpr int Run2 = NameHash("run2");
  static constexpr int Empty = NameHash("empty");
  static constexpr int SkillMove = NameHash("cyclicattacks02");
  static constexpr int SkillIdle = NameHash("cyclicattacks01");
};
DESCRIBE_CLASS(AnimationType)

}  // namespace Mordane

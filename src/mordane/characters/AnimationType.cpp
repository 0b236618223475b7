#include "mordane/characters/AnimationType.h"

#include "mordane/engine/script/ScriptClass.h"

namespace Mordane {

#define STATE(state) COMPUTED(#state, [] { return Self::state; })

SCRIPT_CLASS(AnimationType, STATE(Idle), STATE(Run), STATE(Hit), STATE(Tremble), STATE(RunBack), STATE(Reload),
             STATE(Idle2), STATE(Run2), STATE(Empty), STATE(SkillMove), STATE(SkillIdle))

}  // namespace Mordane

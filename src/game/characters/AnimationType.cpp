#include "characters/AnimationType.h"

#include "engine/script/ScriptClass.h"

namespace Mordane {

template <int Hash>
static PropertyInfo Name(const char* name) {
  return {name, true, [](void*, Output& to) { to.Number(Hash); }, nullptr};
}
#define STATE(state) Name<Self::state>(#state)

SCRIPT_CLASS(AnimationType, STATE(Idle), STATE(Run), STATE(Hit), STATE(Tremble), STATE(RunBack), STATE(Reload),
             STATE(Idle2), STATE(Run2), STATE(Empty), STATE(SkillMove), STATE(SkillIdle))

}  // namespace Mordane

#include "mordane/engine/render/Lighting.h"

#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Engine {

SCRIPT_CLASS(ShadowRegion, READ_ONLY(Instance), OPERATION(SetScale))

}  // namespace Mordane::Engine

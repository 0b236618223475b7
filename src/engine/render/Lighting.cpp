#include "engine/render/Lighting.h"

#include "engine/script/ScriptClass.h"

namespace engine {

SCRIPT_CLASS(ShadowRegion, READ_ONLY(Instance), OPERATION(SetScale))

}  // namespace engine

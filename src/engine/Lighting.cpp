/*
 * Lets scripts read Instance of ShadowRegion and call its SetScale.
 */
#include "engine/Lighting.h"

#include "engine/ScriptClass.h"

namespace engine {

SCRIPT_CLASS(ShadowRegion, READ_ONLY(Instance), OPERATION(SetScale))

}  // namespace engine

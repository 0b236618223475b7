#pragma once
// The precompiled header of the files of members. It holds only what rarely changes, so that a change of the fight
// compiles just the members that use it.
#include <ranges>
#include <set>
#include <span>
#include <variant>

#include "characters/FightTypes.h"
#include "engine/BlockAllocated.h"
#include "engine/Callable.h"
#include "engine/Common.h"
#include "engine/Log.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/World.h"
#include "engine/script/ScriptValue.h"
#include "fight/battle/AttrType.h"
#include "foundation/MEvent.h"
#include "foundation/RowIDs.h"

#pragma once
// The precompiled header of the files of members. What only some families need stands in their own frames, so that a
// change of it compiles only their members.
#include "engine/Common.h"
#include "fight/battle/FightEventManager.h"
#include "fight/records/Skill.h"

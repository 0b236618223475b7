#pragma once
// The precompiled header of the files of members. The frames of their families change too often to stand here.
#include "engine/Common.h"
#include "fight/battle/FightEventManager.h"
#include "fight/records/MDynamicBuff.h"
#include "fight/records/Skill.h"

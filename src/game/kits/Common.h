#pragma once
// The precompiled header of the files of members. It holds what nearly all of them use. What only some need, such as
// Battle.h or the common events, they include themselves, so that a change of it compiles only those.
#include "engine/Common.h"
#include "fight/battle/FightEventManager.h"
#include "fight/battle/FightRecord.h"
#include "fight/battle/RoleSnapshot.h"
#include "fight/records/FightTarget.h"

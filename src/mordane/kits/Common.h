#pragma once
// The precompiled header of the files of members. It holds what nearly all of them use. What only some need, such as
// Battle.h or the common events, they include themselves, so that a change of it compiles only those.
#include "mordane/engine/Common.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightRecord.h"
#include "mordane/fight/battle/RoleSnapshot.h"
#include "mordane/fight/records/FightTarget.h"

#pragma once
// The precompiled header of the files of members: the frames of all families.
#include "buffs/BuffFrame.h"
#include "bullets/BulletFlight.h"
#include "effects/EffectFrame.h"
#include "engine/Common.h"
#include "fight/battle/AttrManager.h"
#include "fight/records/FightUtility.h"
#include "presentation/TimelineManager.h"
#include "skills/SkillFrame.h"

#pragma once
#include "Common.h"
#include "game/FightStage.h"

// Each test has a fight of its own.
class FightTest : public testing::Test, protected FightStage {};

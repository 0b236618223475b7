#pragma once
#include "Common.h"
#include "shared/FightStage.h"

// Each test has a fight of its own.
class FightFixture : public testing::Test, protected FightStage {};

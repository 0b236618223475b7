#pragma once
#include <gtest/gtest.h>

#include "engine/Common.h"

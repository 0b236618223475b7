#pragma once
#include <gtest/gtest.h>

#include "mordane/engine/Common.h"

inline void ExpectNear(const MordaneEngine::Vector3& a, const MordaneEngine::Vector3& b, float tolerance = 1e-4f) {
  EXPECT_LE(MordaneEngine::Distance(a, b), tolerance)
      << a.x << ' ' << a.y << ' ' << a.z << " is not " << b.x << ' ' << b.y << ' ' << b.z;
}

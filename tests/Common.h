#pragma once
#include <gtest/gtest.h>

#include "engine/Common.h"

inline void ExpectNear(const engine::Vector3& a, const engine::Vector3& b, float tolerance = 1e-4f) {
  EXPECT_LE(engine::Distance(a, b), tolerance)
      << a.x << ' ' << a.y << ' ' << a.z << " is not " << b.x << ' ' << b.y << ' ' << b.z;
}

/*
 * Compares two points by the distance between them, not component by component.
 */
#pragma once
#include <gtest/gtest.h>

#include "mordane/engine/Common.h"

inline void ExpectNear(const Mordane::Vector3& a, const Mordane::Vector3& b, float tolerance = 1e-4f) {
  EXPECT_LE(Mordane::Distance(a, b), tolerance)
      << a.x << ' ' << a.y << ' ' << a.z << " is not " << b.x << ' ' << b.y << ' ' << b.z;
}

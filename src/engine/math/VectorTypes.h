#pragma once
#include "engine/Describe.h"
#include "engine/math/Vector.h"

namespace engine {
DESCRIBE(Vector2, x, y)
DESCRIBE(Vector3, x, y, z)
DESCRIBE(Quaternion, x, y, z, w)
DESCRIBE(Color, r, g, b, a)
}  // namespace engine

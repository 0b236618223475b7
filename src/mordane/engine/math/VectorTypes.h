#pragma once
#include "mordane/engine/Describe.h"
#include "mordane/engine/math/Vector.h"

namespace Mordane::Engine {
DESCRIBE(Vector2, x, y)
DESCRIBE(Vector3, x, y, z)
DESCRIBE(Quaternion, x, y, z, w)
DESCRIBE(Color, r, g, b, a)
}  // namespace Mordane::Engine

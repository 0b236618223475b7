#pragma once
#include "fight/Bullet.h"

namespace Mordane {

// How far the charged attack shoots an arrow.
struct BulletExtraParamsHeroLeopardArrowCommon : BulletExtraParams {
  float flyDistance = 0;
};
struct BulletExtraParamsHeroLeopardArrowKebab : BulletExtraParams {
  float flyDistance = 0;
};

}  // namespace Mordane

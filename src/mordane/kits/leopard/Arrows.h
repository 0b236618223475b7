#pragma once
#include "mordane/fight/records/BulletData.h"

namespace Mordane {

// How far the charged attack shoots an arrow.
struct BulletExtraParamsHeroLeopardArrowCommon : BulletExtraParams {
  float flyDistance = 0;
};
struct BulletExtraParamsHeroLeopardArrowKebab : BulletExtraParams {
  float flyDistance = 0;
};

// Records of arrows that scripts may still make and fill, but that have no flight: their shots are refused.
TypeList RetiredArrowConfs();

}  // namespace Mordane

#include "game/KitFixture.h"

namespace Mordane {
namespace {

using FrozenTest = KitTest;

TEST_F(FrozenTest, IceBallBounces) {
  Lua("bullet(10, 'BlessFrozenIceBallForward', {speed = 20, totalTime = 1000, bounceTotalCount = 3, bounceFilterConf = "
      "near, collideEffectConfs = {effect('hit')}})");
  Character& hero = Hero();
  Monster({0, 0, 4});
  Monster({2, 0, 4});
  Fire(hero, 10);
  Frame(30);
  EXPECT_EQ(Take(), "hit3 hit5 hit6");
}

}  // namespace
}  // namespace Mordane

#include "game/KitFixture.h"

namespace Mordane {
namespace {

using LightningTest = KitTest;

TEST_F(LightningTest, LightningLeaps) {
  AddTimeline(7, "Empty@2");
  Lua("skill(1, {type = 'SkillResultConfHeroArcLightning', skillExpID = 7, extraCount = 3, filterConf = near, "
      "damageConf = strike})");
  Character& hero = Hero();
  Character &a = Monster({0, 0, 2}), &b = Monster({0, 0, 4});
  SkillManager::CastHandsOffSkill(hero, 1, {}, {}, a.CharacterID);
  Frame(20);
  EXPECT_EQ(HPOf(a), 4000);
  EXPECT_EQ(HPOf(b), 4000);
}

}  // namespace
}  // namespace Mordane

#pragma once
#include "mordane/fight/records/BulletManager.h"
#include "mordane/math/FightMathUtils.h"
#include "shared/SkillFixture.h"

namespace Mordane {

// For tests of whole kits.
class KitFixture : public SkillFixture {
 protected:
  static std::vector<Timeline::Timeline*> RunningTimelines() {
    std::vector<Timeline::Timeline*> running;
    for (int id = 1; id < 2000; ++id)
      if (Timeline::Timeline* timeline = TimelineManager::GetTimeline(id)) running.push_back(timeline);
    return running;
  }
  int Fire(Fighter& hero, int id, BulletParams params = {.castForward = Forward}) {
    return BulletManager::AddBullet(id, RoleSnapshot(hero), 0, 0, params);
  }
};

// A hero at the origin, looking along +z. Monsters face the origin, so that it does not hit them from behind.
class HeroKitFixture : public KitFixture {
 protected:
  Fighter& Monster(const Vector3& position = {}, std::initializer_list<std::pair<AttrType, int>> attrs = {}) {
    Fighter& monster = KitFixture::Monster(position, attrs);
    monster.SetForward(FightMathUtils::Normalized2D(-position, Forward));
    return monster;
  }
  static int LostHP(const Fighter& who) { return AttrOf(who, AttrType::FinalMaxHP) - HPOf(who); }

  Fighter& hero = Hero();
};

}  // namespace Mordane

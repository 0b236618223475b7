#pragma once
#include "mordane/math/FightMathUtils.h"
#include "shared/SkillFixture.h"

namespace Mordane {

// For tests of whole kits.
class KitTest : public CastTest {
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

}  // namespace Mordane

#pragma once
#include "mordane/fight/battle/Budget.h"
#include "mordane/skills/SkillFrame.h"

namespace Mordane {

struct VolleyColumns : TimelineColumns {
  BulletID bulletID;
  int bulletTotalCount = 0;  // shots at each hit frame; buffs may add more
  const char* FindMistake() const {
    return bulletID != 0 || bulletTotalCount <= 0 ? TimelineColumns::FindMistake()
                                                  : "has no bulletID, so it never shoots";
  }
};
DESCRIBE(VolleyColumns, bulletID, bulletTotalCount)

// Fires shots from the place of the cast at each hit frame. Each kind lays them out in OnHitFrame.
template <class Conf>
struct VolleySkill : SkillOf<Conf, HandsOffAtSelf> {
  using SkillOf<Conf, HandsOffAtSelf>::SkillOf;

 protected:
  // Sets how many shots this cast fires more than the row says, or fewer.
  void SetExtraBulletCount(SkillData& cast, int count) const { cast.State<Extra>(this).count = count; }
  int GetBulletCount(const SkillData& cast) const {
    return LimitedCount(int64_t{this->conf.bulletTotalCount} + cast.State<Extra>(this).count);
  }

 private:
  struct Extra {
    int count = 0;
  };
};

}  // namespace Mordane

#pragma once
#include "mordane/skills/SkillFrame.h"

namespace Mordane {

struct SwordRingColumns {
  int swordTotalCount = 0;         // of the ring
  TimelineID swordExpID;           // timeline of a waiting sword; 0 for none
  float swordFormationRadius = 0;  // of the ring
  HitTimelineID swordReadyExpID;   // timeline of a launched sword: its hit frames make it hit
  const char* FindMistake() const {
    if (swordTotalCount <= 0) return "has no swordTotalCount, so no sword ever comes";
    return swordReadyExpID != 0 ? nullptr : "has no swordReadyExpID, so its swords never hit";
  }
};
DESCRIBE(SwordRingColumns, swordTotalCount, swordExpID, swordFormationRadius, swordReadyExpID)

// Raises a ring of swords around the place of the cast and launches them a few at a time. Each kind decides when, at
// what, and what a launched sword does. All swords vanish with the cast.
class SwordRingSkill : public SkillFrame {
 public:
  template <class Conf>
  SwordRingSkill(Skill& owner, const CastPlan& itsPlan, const Conf& conf)
      : SkillFrame(owner, itsPlan, conf), columns(conf) {}

 protected:
  enum class Facing { Inward, Outward };  // of the waiting swords

  // Called at a hit frame of a launched sword. `position` is its place in the ring.
  virtual void OnSwordHitFrame(SkillData& cast, const Vector3& position, const Vector3& forward) = 0;
  // Called when all swords have been launched and the last one is done.
  virtual void OnSwordsDone(SkillData&) {}

  // Returns false and does nothing if this cast has already raised its ring.
  bool RaiseSwords(SkillData& cast, Facing facing);
  // Turns randomly chosen swords towards a point and launches them: at least `minCount`, fewer than `maxCount`.
  void LaunchSwords(SkillData& cast, const Vector3& aim, int minCount, int maxCount);
  bool HasWaitingSwords(const SkillData& cast) const;

 private:
  struct Swords;
  void LaunchSword(SkillData& cast, int place, const Vector3& aim);
  void EndSword(SkillData& cast);

  const SwordRingColumns& columns;
};

}  // namespace Mordane

#pragma once
#include "skills/SkillFrame.h"

namespace Mordane {

struct SwordRingColumns {
  int swordTotalCount = 0;
  int swordExpID = 0;  // timeline of a sword that waits, or 0
  float swordFormationRadius = 0;
  int swordReadyExpID = 0;  // timeline of a launched sword: its hit frames make it hit
};
DESCRIBE(SwordRingColumns, swordTotalCount, swordExpID, swordFormationRadius, swordReadyExpID)

// Raises a ring of swords around the place of the cast and launches them in handfuls. A kind says when, at what, and
// what a launched sword does. All swords vanish with the cast.
class SwordRingSkill : public SkillFrame {
 public:
  template <class Conf>
  SwordRingSkill(Skill& owner, const CastPlan& itsPlan, const Conf& conf)
      : SkillFrame(owner, itsPlan, conf), columns(conf) {}

 protected:
  enum class Facing { Inward, Outward };  // of the swords that wait

  // A hit frame of a launched sword. It acts from its place in the ring.
  virtual void OnSwordHitFrame(SkillData& cast, const Vector3& position, const Vector3& forward) = 0;
  // None waits any more, and the last launched one is done.
  virtual void OnSwordsDone(SkillData&) {}

  // False, and nothing happens, when this cast has raised its ring before.
  bool RaiseSwords(SkillData& cast, Facing facing);
  // Turns swords towards a point and launches them. Which ones, and how many from `minCount` to below `maxCount`, is
  // left to chance.
  void LaunchSwords(SkillData& cast, const Vector3& aim, int minCount, int maxCount);
  bool HasWaitingSwords(const SkillData& cast) const;

 private:
  struct Swords;
  void LaunchSword(SkillData& cast, int place, const Vector3& aim);
  void EndSword(SkillData& cast);

  const SwordRingColumns& columns;
};

}  // namespace Mordane

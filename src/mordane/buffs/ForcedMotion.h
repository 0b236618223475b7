#pragma once
#include "mordane/fight/Motion.h"
#include "mordane/fight/records/BuffResult.h"
#include "mordane/foundation/RowIDs.h"

// Shared by buffs that move their carrier against its will. Times are milliseconds.
namespace Mordane {

// Keeps the carrier from walking and turning until `owner` lets go. Check isStop afterwards.
void HoldStill(BuffData& buff, const void* owner);
// The same for any fighter. It can't cast either, and is out of reach of enemies and debuffs.
void HoldOutOfFight(FightRecord& record, const void* owner, Fighter& who);

struct ForcedColumns : MoveColumns {
  bool isChangeEntityForward = false;  // the carrier turns to where the force comes from
  TimelineID expID;                    // timeline of the carrier while it moves
  int finishDelayTime = 0;             // milliseconds between the end of the motion and that of the buff
  AttrPairs extraAttrs;                // attributes of the carrier all the while: type, value, type, value, ...
};
DESCRIBE(ForcedColumns, isChangeEntityForward, expID, finishDelayTime, extraAttrs)

struct KnockbackColumns : ForcedColumns {
  float nextInitDistance = 0;    // initDistance of each knock after the first
  float nextSpeed = 0;           // speed of each knock after the first
  float nextAcceleration = 0;    // acceleration of each knock after the first
  int nextTotalTime = 0;         // milliseconds of each knock after the first
  int totalCount = 0;            // number of knocks; there is always one
  int delayTime = 0;             // milliseconds between two knocks
  int64_t collideUnitTypes = 0;  // which enemies of the caster stop a knock, a mask of CharacterType; 0 for all
  TimelineID collideExpID;       // timeline when the carrier runs into one of them
  List<Ref<FightEffectConf>> collideEffectConfs;   // fired at the carrier then
  float obstacleBounceDistance = 0;                // how far the carrier bounces off an obstacle
  TimelineID obstacleExpID;                        // timeline when it hits an obstacle
  List<Ref<FightEffectConf>> obstacleEffectConfs;  // fired at the carrier then
};
DESCRIBE(KnockbackColumns, nextInitDistance, nextSpeed, nextAcceleration, nextTotalTime, totalCount, delayTime,
         collideUnitTypes, collideExpID, collideEffectConfs, obstacleBounceDistance, obstacleExpID, obstacleEffectConfs)

// Knocks the carrier in the direction of its buff, once or several times, and then finishes the buff. A carrier that
// runs into somebody stays there until the time of the knock is up. A result derives from this class besides its frame:
//
//   struct BuffResultNormalKnockback final : LastingResult<BuffResultConfNormalKnockback>, Knockback {
//     explicit BuffResultNormalKnockback(Conf& itsConf) : LastingResult(itsConf), Knockback(*this, conf) {}
//     void Apply(BuffData& buff) override { StartKnocks(buff, conf.totalCount); }
//   };
class Knockback {
 protected:
  // The knocks hold everything with `result` as owner. They use its tick handler and slot 0 of its timers and
  // timelines.
  Knockback(const BuffResultBase& result, const KnockbackColumns& itsColumns);
  ~Knockback() = default;

  // Holds the carrier at once; the first knock begins with the next tick of the timers.
  void StartKnocks(BuffData& buff, int count) const;

  // Hooks. Each of them may end the buff.
  virtual void HoldCarrier(BuffData& buff) const;  // holds it still, with the extra attributes
  virtual void OnKnockStart(BuffData&) const {}
  virtual void OnKnockEnd(BuffData&) const {}
  virtual void OnCollideRole(BuffData&, const FightCollideInfo&) const {}      // after its effects
  virtual void OnCollideObstacle(BuffData&, const FightCollideInfo&) const {}  // after the bounce and its effects

 private:
  struct Knocks;
  void StartKnock(BuffData& buff) const;
  void UpdateKnock(BuffData& buff) const;
  bool IsStoppedBy(BuffData& buff, const FightCollideInfo& info) const;
  void EndKnock(BuffData& buff) const;

  const void* const owner;
  const KnockbackColumns& columns;
  const FightEffectList collideEffects, obstacleEffects;
};

}  // namespace Mordane

#pragma once
#include "mordane/fight/battle/FightRecord.h"
#include "mordane/fight/records/FightEffect.h"
#include "mordane/math/Ratio.h"

// A running buff, as its results and triggers see it. Its row and its behaviour stand in Buff.h.
namespace Mordane {

class BuffBehaviour;
struct BuffConf;

// The circumstances in which a buff is added. Some kinds of buffs use them: a knock comes from `position`.
struct BuffParams : Counted {
  Vector3 position, forward, targetPosition;
  int targetGID = 0;        // a CharacterID, or 0
  int extraStackCount = 0;  // stacks beyond the first
  int extraIntParams = 0;   // a number for the kinds of buffs that ask for one
  int GetStackCount() const { return Saturated(int64_t{1} + extraStackCount); }
};
DESCRIBE(BuffParams, position, forward, targetPosition, targetGID, extraStackCount, extraIntParams)

// A buff that a fighter carries.
//
// One application of a buff, plain or dynamic, on its carrier. Results and triggers keep their state in it and register
// through it. After its end it stays in its list until the next tick.
struct BuffData : FightRecord {
  BuffData(Fighter& itsCarrier, int itsGid, BuffBehaviour& itsBuff, const RoleSnapshot& caster, BuffParams params,
           int64_t now);
  Fighter& carrier;
  int gid;  // unique on its carrier
  BuffBehaviour& behaviour;
  RoleSnapshot casterSnapshot;
  BuffParams buffParams;
  int64_t startTime;
  int stackCount = 1;
  int stackMaxCount = 1;
  bool isFinish = false;  // true if it ended normally and was not cancelled

  const BuffConf& GetBuffConf() const;
  int GetBuffID() const;
  int GetCasterGID() const { return casterSnapshot.gid; }
  Fighter* GetCaster() const;        // null once it has left the battle
  int GetAttr(AttrType type) const;  // of the carrier

  // Fires effects of the buff in the name of `caster`, at a target, which may have left, or else at a place.
  void Fire(const FightEffectList& effects, const RoleSnapshot& caster, const Vector3& position, const Vector3& forward,
            const Vector3& targetPosition, std::optional<Fighter*> target = {},
            const Vector3& extraRangeRatio = {}) const;
  // The same from one fighter towards another; both may be the same.
  void Fire(const FightEffectList& effects, const RoleSnapshot& caster, const Fighter& from, Fighter& target) const;
};
DESCRIBE_CLASS(BuffData)

}  // namespace Mordane

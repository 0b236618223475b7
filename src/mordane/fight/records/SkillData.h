#pragma once
#include "mordane/engine/BlockAllocated.h"
#include "mordane/fight/battle/FightRecord.h"
#include "mordane/fight/battle/RoleSnapshot.h"

// A running cast, as its result sees it. Its row stands in Skill.h.
namespace Mordane {

class Skill;
struct SkillConf;

// Base of the extra parameters that a caster may pass to one kind of skill.
struct SkillExtraParams {
  virtual ~SkillExtraParams() = default;
};

struct SkillParams {
  Vector3 castPosition, castForward, targetPosition;
  int targetGID = 0;                                   // 0 for no target
  const SkillExtraParams* extraSkillParams = nullptr;  // valid during the cast call
};

// How a kind of skill is cast. The defaults are those of a hero's plain attack.
struct CastPlan {
  // What a cast aims at: the chosen target, only the chosen point, or the caster's own place.
  enum Aim : uint8_t { Target, Point, Self };
  Aim aim = Target;
  bool isHandsOff = false;  // acts from the place of the cast, with a snapshot of the caster, who may die or leave
  bool actsFromCastPlace = false;  // also acts from the place of the cast, but its caster still controls it
  bool hasAttackSpeed = true;
  bool isCorrected = true;         // buffs of the caster may change it
  bool isAlwaysCorrected = false;  // buffs also change its snapshot if it is an indirect skill
  bool buffsHearEndFirst = false;  // its end is reported to buffs first, then to the scripts
  bool isDashPersistent = false;   // its dash continues when the caster rushes
};

// One cast of a skill.
//
// Owns everything that the cast has started.
struct SkillData final : FightRecord, BlockAllocated<SkillData> {
  SkillData(int itsGid, Skill& itsSkill, int caster, bool handsOff, int64_t now);
  int gid;
  Skill& skill;
  int casterGID;
  bool isHandsOff;  // runs with a snapshot: the caster may die or leave
  int64_t startTime;
  int blessType;  // element; may change during the cast
  SkillCastState castState = SkillCastState::None;
  bool isChargeRushDisable = false;

  // The fields below are maintained by the shared steps in skills/SkillFrame.h.
  CastPlan plan;
  RoleSnapshot casterSnapshot;  // all hits use it
  Vector3 castPosition, castForward, targetPosition;
  int targetGID = 0;           // 0 for no target
  int comboCount = 0;          // repeats of the timeline's combo
  int comboIndex = 0;          // how many repeats are done
  Vector3 extraRangeRatio;     // growth of its areas and effects per axis: 0.2 is 20 % larger
  int aspdRatio = 10000;       // attack speed of the caster, in ten-thousandths
  int timeScaleRatio = 10000;  // time scale of the caster, in ten-thousandths

  const SkillConf& GetConf() const;
  Fighter* GetCaster() const;  // null once it has left the battle
  Fighter* GetTarget() const;  // null for a cast that aims at a place
  // Where the cast acts from and what it aims at, at this moment.
  Vector3 GetPosition() const;
  Vector3 GetForward() const;
  Vector3 GetTargetPosition() const;
  int GetTargetGID() const { return plan.aim == CastPlan::Target ? targetGID : 0; }
  // These convert between milliseconds of the battle and those of the cast, which pass faster with its attack speed.
  int ToCastTime(int ms) const;
  int ToBattleTime(int ms) const;
  float GetTimelineSpeed() const;  // speed at which its timelines play
};
DESCRIBE_CLASS(SkillData)

}  // namespace Mordane

#pragma once
#include "mordane/fight/battle/Budget.h"
#include "mordane/fight/records/FightTarget.h"
#include "mordane/fight/records/SkillResult.h"

namespace Mordane {

// A row of table_skill.
struct SkillConf : Counted {
  int id = 0;
  int skillType = 0;                      // a SkillType
  int blessType = 0;                      // its blessing, which is its element: a number of your own; 0 for none
  int specialType = 0;                    // a number of your own, by which buffs choose skills
  int rangeType = 0;                      // a SkillRangeType
  int groupID = 0;                        // a number of your own, by which buffs choose skills
  bool isIndirectSkill = false;           // cast by a buff or an effect; some buffs leave such skills out
  bool isElementalSkill = false;          // some buffs choose only such skills
  List<int> summonInfo;                   // only for the scripts
  float releaseRange = 0;                 // largest distance to the target at which it may be cast
  int cdTime = 0;                         // cooldown, in milliseconds
  int maxEnergy = 0;                      // most energy that a fighter gathers for this skill
  int castEnergy = 0;                     // cost of a cast; 0 or less means that it needs no energy
  Ref<FightTargetFilterConf> filterConf;  // whom it is cast at
  Ref<SkillResultConf> resultConf;        // what it does
};
DESCRIBE(SkillConf, id, skillType, blessType, specialType, rangeType, groupID, isIndirectSkill, isElementalSkill,
         summonInfo, releaseRange, cdTime, maxEnergy, castEnergy, filterConf, resultConf)

// A skill, as its row defines it. One object serves all casts. To cast it, use SkillManager.
class Skill : public Counted {
 public:
  explicit Skill(Ref<SkillConf> conf);
  const Ref<SkillConf> skillConf;
  const Ref<SkillResultConf> resultConf;    // kept for the result, even if scripts change the row
  std::unique_ptr<SkillResultBase> result;  // null for an unknown kind, whose casts are refused
  BudgetRow budget{"table_skill", skillConf->id};
  size_t handsOffCasts = 0;  // that are running

  int GetID() const { return skillConf->id; }
  int GetASPDRatio(const RoleSnapshot& casterSnapshot) const;  // attack speed, in ten-thousandths
  // Advances the cast, as a mark in its timeline does.
  void OnTimelineEvent(Fighter& fighter, SkillData& cast, SkillTimelineEventType eventType);
  // These raise the events SkillStart, SkillEnd and SkillEvent on the caster.

  // Tells the caster's buffs that this cast has started.
  void OnSkillStart(Fighter& fighter, SkillData& cast, const Vector3& castPosition, const Vector3& castForward,
                    const Vector3& targetPosition, int targetGID);
  void OnSkillEnd(Fighter& fighter, SkillData& cast);  // tells the caster's buffs that this cast has ended
  // Tells the caster's buffs of a key in the timeline of this cast.
  void OnSkillEvent(Fighter& fighter, SkillData& cast, int skillEventID, const Vector3& castPosition,
                    const Vector3& castForward, const Vector3& targetPosition, int targetGID);
};
DESCRIBE_CLASS(Skill)

}  // namespace Mordane

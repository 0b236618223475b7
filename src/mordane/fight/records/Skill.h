#pragma once
#include <map>

#include "mordane/characters/CharacterComponent.h"
#include "mordane/engine/BlockAllocated.h"
#include "mordane/fight/battle/FightRecord.h"
#include "mordane/fight/battle/RoleSnapshot.h"
#include "mordane/fight/records/Family.h"
#include "mordane/fight/records/FightTarget.h"
#include "mordane/foundation/Singleton.h"

namespace Mordane {

class Skill;

// What a skill does. Each kind has a record of its own with its columns, named SkillResultConf... below.
struct SkillResultConf : KindConf {
  int resultType = 0;  // number of the kind; set by the record
  // Returns whether the row does anything at the hit frames of its timelines. `fires` is true if it has effects,
  // damage, shots or skills: most kinds use them there.
  virtual bool NeedsHitFrames(bool fires) const { return fires; }
};
DESCRIBE(SkillResultConf, resultType)
template <int Kind, class... Columns>
using SkillResultConfOf = ConfOf<SkillResultConf, &SkillResultConf::resultType, Kind, Columns...>;

// A row of table_skill.
struct SkillConf : Counted {
  int id = 0;
  int skillType = 0;                      // a SkillType
  int blessType = 0;                      // its blessing, which is its element; 0 for none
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

// What a skill does. One object serves all casts of a skill, so whatever belongs to a single cast is kept in its
// SkillData. Everything that the cast holds is released just before a stop hook runs.
class SkillResultBase {
 public:
  explicit SkillResultBase(Skill& owner) : skill(owner) {}
  virtual ~SkillResultBase() = default;
  Skill& skill;

  virtual bool IsHandsOff() const { return false; }  // true if it is cast by SkillManager::CastHandsOffSkill

  // False refuses the cast; then the stop hook runs at once.
  virtual bool OnStartHandsOn(Fighter& entity, SkillData& skillData, const SkillParams& skillParams);
  virtual void OnFinishCharge(Fighter&, SkillData&) {}
  virtual void OnStopHandsOn(Fighter&, SkillData&, bool /*isFinish*/) {}
  virtual bool OnStartHandsOff(const RoleSnapshot& casterSnapshot, SkillData& skillData,
                               const SkillParams& skillParams);
  virtual void OnStopHandsOff(SkillData&, bool /*isFinish*/) {}
};
using SkillResults = Family<SkillResultBase, SkillResultConf, &SkillResultConf::resultType, Skill&>;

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
  void OnTimelineEvent(Fighter& character, SkillData& skillData, SkillTimelineEventType eventType);
  // These raise the events SkillStart, SkillEnd and SkillEvent on the caster.

  // Tells the caster's buffs that this cast has started.
  void OnSkillStart(Fighter& character, SkillData& skillData, const Vector3& castPosition, const Vector3& castForward,
                    const Vector3& targetPosition, int targetGID);
  void OnSkillEnd(Fighter& character, SkillData& skillData);  // tells the caster's buffs that this cast has ended
  // Tells the caster's buffs of a key in the timeline of this cast.
  void OnSkillEvent(Fighter& character, SkillData& skillData, int skillEventID, const Vector3& castPosition,
                    const Vector3& castForward, const Vector3& targetPosition, int targetGID);
};
DESCRIBE_CLASS(Skill)

// The energy that a fighter has gathered for one skill.
struct FightSkillEnergyInfo : Counted {
  int skillID = 0;
  int curEnergy = 0;                  // gathered so far
  int maxEnergy = 0, castEnergy = 0;  // as in the row of the skill
};
DESCRIBE(FightSkillEnergyInfo, skillID, curEnergy, maxEnergy, castEnergy)

// What a fighter casts: one normal skill and one rush at a time, see SkillManager.
class SkillComponent final : public CharacterComponent {
 public:
  static constexpr int ComponentType = static_cast<int>(CharacterComponentType::Skill);
  explicit SkillComponent(Fighter& owner) : CharacterComponent(ComponentType, owner) {}

  // The running casts, or null.
  Ref<SkillData> normalSkillData;
  Ref<SkillData> rushSkillData;
  int lastSkillGID = 0;
  std::vector<Ref<FightSkillEnergyInfo>> skillEnergyInfos;

  int GetNormalSkillID() const;  // 0 if nothing runs
  int GetRushSkillID() const;    // 0 if nothing runs
  SkillCastState GetNormalSkillCastState() const;
  SkillCastState GetRushSkillCastState() const;
  bool IsNormalSkillChargeRushDisable() const;  // always false: no kind of skill forbids it
  bool IsRushSkillCasting() const;

  // Starts the cooldown of a skill at this Battle::GetTime. A cast does so by itself.
  void SetSkillReleaseTime(int skillID, int64_t time) { skillReleaseTimes[skillID] = time; }
  int GetSkillRemainCD(int skillID) const;  // milliseconds until the skill has cooled down
  bool IsSkillCoolDown(int skillID) const { return GetSkillRemainCD(skillID) > 0; }  // true while it still cools down
  bool IsExistsEnergySkill() const { return !skillEnergyInfos.empty(); }             // whether it has such a skill
  FightSkillEnergyInfo* GetSkillEnergyInfo(int skillID) const;  // null if the skill needs no energy

  // Calls the function once, at the next start of the skill. A later function replaces it.
  void SetSkillStartedFunction(std::function<void()> function, int skillId);
  // Calls the function once, at the next end of the skill. A later function replaces it.
  void SetSkillFinishedFunction(std::function<void()> function, int skillId);
  void OnSkillStared(int skillId);    // calls the function of SetSkillStartedFunction
  void OnSkillFinished(int skillId);  // calls the function of SetSkillFinishedFunction
  void DropCallbacks() override { startedFunctions = finishedFunctions = {}; }

 private:
  std::map<int, int64_t> skillReleaseTimes;
  std::map<int, std::function<void()>> startedFunctions, finishedFunctions;
};
DESCRIBE_CLASS(SkillComponent)

// Casts skills and ends them. A hands-on cast belongs to its fighter, who has one normal skill and one rush at a time.
// A hands-off cast goes on by itself, even if its caster dies. Casting checks neither cooldown nor energy: callers do
// that. A skill that is finished ends normally; one that is stopped or cleared is cancelled.
class SkillManager : public Corvane::Singleton<SkillManager> {
 public:
  static SkillConf* GetSkillConf(int id);  // null for 0 and for a missing row
  static Skill* GetSkill(int id);
  static float GetReleaseRange(const Fighter& character, int skillID);  // SkillConf::releaseRange; 0 without a row
  // The SkillType that buffs see: a rush attack may count as a common attack.
  static int GetSkillType(const Fighter& character, const SkillConf& conf);

  // Casts any skill but a rush, at a place or a fighter. `targetGID` is the CharacterID of the target; 0 for none.
  // False if refused, for example while another skill runs.
  static bool CastNormalHandsOnSkill(Fighter& character, int skillID, const SkillParams& params);
  static bool CastNormalHandsOnSkill(Fighter& character, int skillID, const Vector3& targetPosition, int targetGID = 0);
  // Casts any skill but a rush, at the fighter with this CharacterID. False if refused.
  static bool CastNormalHandsOnSkill(Fighter& character, int skillID, int targetGID);
  static bool CastRushHandsOnSkill(Fighter& character, int skillID, const SkillParams& params);
  // Casts a skill of the type Rush. `castForward` must have length 1: a longer one makes a longer rush. False if
  // refused.
  static bool CastRushHandsOnSkill(Fighter& character, int skillID, const Vector3& castForward);

  static void FinishCharge(Fighter& character);  // the player has released the button: a charged skill goes on
  static void StopNormalHandsOnSkill(Fighter& character);
  static void StopNormalHandsOnSkillByType(Fighter& character, int skillType);
  static void FinishNormalHandsOnSkill(Fighter& character);
  static void StopRushHandsOnSkill(Fighter& character);
  static void FinishRushHandsOnSkill(Fighter& character);

  // Casts from a snapshot of the caster, who may die or leave. Returns the id of the cast, or 0 if refused.
  static int CastHandsOffSkill(const RoleSnapshot& casterSnapshot, int id, const SkillParams& params);
  static int CastHandsOffSkill(Fighter& character, int id, const Vector3& castPosition, const Vector3& castForward,
                               const Vector3& targetPosition, int targetGID);
  static int CastHandsOffSkill(Fighter& character, int id, const Vector3& castPosition, const Vector3& targetPosition,
                               int targetGID);
  static void StopHandsOffSkill(SkillData& skillData);
  static void FinishHandsOffSkill(SkillData& skillData);
  static void FinishHandsOffSkillByGID(int gid);
  static void ClearAllHandsOffSkill();

  static void OnLearnSkill(Fighter& character, int skillID);   // begins to gather energy for it, if it needs any
  static void OnForgetSkill(Fighter& character, int skillID);  // forgets the energy that was gathered for it
  // Lowers energy that is above the maximum. A change of the attribute SkillMaxEnergyRatio does so by itself.
  static void CheckSkillEnergyTopLimit(Fighter& character);
  static void ModifySkillEnergy(Fighter& character, int energy);    // adds to the energy for each skill
  static void ClearSkillEnergy(Fighter& character);                 // of all skills
  static bool TryCostSkillEnergy(Fighter& character, int skillID);  // pays for a cast; false without enough energy
};
DESCRIBE_CLASS(SkillManager)

}  // namespace Mordane

#pragma once
#include <map>

#include "engine/Shelved.h"
#include "fight/battle/FightRecord.h"
#include "fight/battle/RoleSnapshot.h"
#include "fight/records/Family.h"
#include "fight/records/FightTarget.h"
#include "foundation/Singleton.h"

namespace Mordane {

class Skill;

// Configuration of what a skill does; each kind of result has a subclass with its columns.
struct SkillResultConf : Counted {
  int resultType = 0;
};
DESCRIBE(SkillResultConf, resultType)
template <int Kind, class... Columns>
using SkillResultConfOf = ConfOf<SkillResultConf, &SkillResultConf::resultType, Kind, Columns...>;

// A row of table_skill.
struct SkillConf : Counted {
  int id = 0;
  int skillType = 0;    // a SkillType
  int blessType = 0;    // element; 0 for none
  int specialType = 0;  // filter keys of buffs and triggers: this one and the four below
  int rangeType = 0;    // a SkillRangeType
  int groupID = 0;
  bool isIndirectSkill = false;
  bool isElementalSkill = false;
  List<int> summonInfo;
  float releaseRange = 0;  // distance at which it may be released
  int cdTime = 0;          // milliseconds
  int maxEnergy = 0;
  int castEnergy = 0;  // cost of a cast; 0 or less: it needs no energy
  Ref<FightTargetFilterConf> filterConf;
  Ref<SkillResultConf> resultConf;
};
DESCRIBE(SkillConf, id, skillType, blessType, specialType, rangeType, groupID, isIndirectSkill, isElementalSkill,
         summonInfo, releaseRange, cdTime, maxEnergy, castEnergy, filterConf, resultConf)

// Base of what a caster may hand to one kind of skill besides positions and a target.
struct SkillExtraParams {
  virtual ~SkillExtraParams() = default;
};

struct SkillParams {
  Vector3 castPosition, castForward, targetPosition;
  int targetGID = 0;                                   // 0 for no target
  const SkillExtraParams* extraSkillParams = nullptr;  // valid during the cast call
};

// How a kind of skill is cast. What is not named is as in the plain attack of a hero.
struct CastPlan {
  // Whom or what a cast is about: the chosen target, only the chosen point, or the caster's own place.
  enum Aim : uint8_t { Target, Point, Self };
  Aim aim = Target;
  bool isHandsOff = false;    // acts from the place of the cast on a snapshot: its caster may die or leave
  bool isPlaceFixed = false;  // so does this one, though its caster steers it
  bool hasAttackSpeed = true;
  bool isCorrected = true;         // buffs of the caster may change it
  bool isAlwaysCorrected = false;  // even the snapshot of an indirect skill
  bool isEndToldFirst = false;     // to buffs, and only then to the scripts
  bool isDashPersistent = false;   // its dash goes on when the caster rushes
};

// One cast. It owns what the cast has started.
struct SkillData final : FightRecord, Shelved<SkillData> {
  SkillData(int itsGid, Skill& itsSkill, int caster, bool handsOff, int64_t now);
  int gid;
  Skill& skill;
  int casterGID;
  bool isHandsOff;  // runs on a snapshot: the caster may die or leave
  int64_t startTime;
  int blessType;  // may be changed during the cast
  SkillCastState castState = SkillCastState::None;
  bool isChargeRushDisable = false;

  // The rest is kept by the steps that skills share, see skills/SkillFrame.h.
  CastPlan plan;
  RoleSnapshot casterSnapshot;  // all hits use it
  Vector3 castPosition, castForward, targetPosition;
  int targetGID = 0;           // 0 for no target
  int comboCount = 0;          // repeats of the timeline's combo
  int comboIndex = 0;          // how many of them are done
  Vector3 extraRangeRatio;     // growth of its areas and pictures per axis: 0.2 is 20 % larger
  int aspdRatio = 10000;       // attack speed and
  int timeScaleRatio = 10000;  // time scale of the caster, in ten-thousandths

  const SkillConf& GetConf() const;
  Character* GetCaster() const;  // none once it has left the battle
  Character* GetTarget() const;  // none for a cast that is about a place
  // From where and whereto the cast acts at this moment.
  Vector3 GetPosition() const;
  Vector3 GetForward() const;
  Vector3 GetTargetPosition() const;
  int GetTargetGID() const { return plan.aim == CastPlan::Target ? targetGID : 0; }
  // Milliseconds of the battle as those of the cast, and the other way round.
  int ToCastTime(int ms) const;
  int ToBattleTime(int ms) const;
  float GetTimelineSpeed() const;  // at which its timelines play
};
DESCRIBE_CLASS(SkillData)

// What a skill does. One object serves all casts of a skill: what belongs to a cast is in its SkillData. The runtime
// lets go of all that the cast holds just before a stop hook runs.
class SkillResultBase {
 public:
  explicit SkillResultBase(Skill& owner) : skill(owner) {}
  virtual ~SkillResultBase() = default;
  Skill& skill;

  // False refuses the cast; then the stop hook runs at once.
  virtual bool OnStartHandsOn(Character& entity, SkillData& skillData, const SkillParams& skillParams);
  virtual void OnFinishCharge(Character&, SkillData&) {}
  virtual void OnStopHandsOn(Character&, SkillData&, bool /*isFinish*/) {}
  virtual bool OnStartHandsOff(Battle& battle, const RoleSnapshot& casterSnapshot, SkillData& skillData,
                               const SkillParams& skillParams);
  virtual void OnStopHandsOff(Battle&, SkillData&, bool /*isFinish*/) {}
};
using SkillResults = Family<SkillResultBase, SkillResultConf, &SkillResultConf::resultType, Skill&>;

// One skill id: its row and its result.
class Skill : public Counted {
 public:
  explicit Skill(Ref<SkillConf> conf);
  const Ref<SkillConf> skillConf;
  const Ref<SkillResultConf> resultConf;    // held for the result, whatever the scripts do to the row
  std::unique_ptr<SkillResultBase> result;  // none for a kind that does not exist: its casts are refused

  int GetID() const { return skillConf->id; }
  int GetASPDRatio(const RoleSnapshot& casterSnapshot) const;  // attack speed, in ten-thousandths
  // A mark in the timeline of a cast: moves its cast state on.
  void OnTimelineEvent(Character& character, SkillData& skillData, SkillTimelineEventType eventType);
  // Tell the caster's buffs of the cast.
  void OnSkillStart(Character& character, SkillData& skillData, const Vector3& castPosition, const Vector3& castForward,
                    const Vector3& targetPosition, int targetGID);
  void OnSkillEnd(Character& character, SkillData& skillData);
  void OnSkillEvent(Character& character, SkillData& skillData, int skillEventID, const Vector3& castPosition,
                    const Vector3& castForward, const Vector3& targetPosition, int targetGID);
};
DESCRIBE_CLASS(Skill)

// The energy that a fighter has gathered for one skill.
struct FightSkillEnergyInfo : Counted {
  int skillID = 0, curEnergy = 0, maxEnergy = 0, castEnergy = 0;
};
DESCRIBE(FightSkillEnergyInfo, skillID, curEnergy, maxEnergy, castEnergy)

// What a fighter casts: one normal skill and one rush at a time.
class SkillComponent final : public CharacterComponent {
 public:
  static constexpr int ComponentType = static_cast<int>(CharacterComponentType::Skill);
  explicit SkillComponent(Character& owner) : CharacterComponent(ComponentType, owner) {}

  // The running casts, or none.
  Ref<SkillData> normalSkillData;
  Ref<SkillData> rushSkillData;
  int lastSkillGID = 0;
  std::vector<Ref<FightSkillEnergyInfo>> skillEnergyInfos;

  int GetNormalSkillID() const;  // 0 when nothing runs
  int GetRushSkillID() const;
  SkillCastState GetNormalSkillCastState() const;
  SkillCastState GetRushSkillCastState() const;
  bool IsNormalSkillChargeRushDisable() const;
  bool IsRushSkillCasting() const;

  void SetSkillReleaseTime(int skillID, int64_t time) { skillReleaseTimes[skillID] = time; }
  int GetSkillRemainCD(int skillID) const;  // milliseconds
  bool IsSkillCoolDown(int skillID) const { return GetSkillRemainCD(skillID) > 0; }
  bool IsExistsEnergySkill() const { return !skillEnergyInfos.empty(); }
  FightSkillEnergyInfo* GetSkillEnergyInfo(int skillID) const;  // none when it needs no energy

  // Called once, at the next start or end of that skill; the last one set counts.
  void SetSkillStartedFunction(std::function<void()> function, int skillId);
  void SetSkillFinishedFunction(std::function<void()> function, int skillId);
  void OnSkillStared(int skillId);
  void OnSkillFinished(int skillId);

 private:
  std::map<int, int64_t> skillReleaseTimes;
  std::map<int, std::function<void()>> startedFunctions, finishedFunctions;
};
DESCRIBE_CLASS(SkillComponent)

// Casts skills and ends them. A cast asks neither cooldown nor energy: its caller does.
class SkillManager : public Corvane::Singleton<SkillManager> {
 public:
  static SkillConf* GetSkillConf(int id);  // none for 0 and for a missing row
  static Skill* GetSkill(int id);
  static float GetReleaseRange(const Character& character, int skillID);
  static int GetSkillType(const Character& character, const SkillConf& conf);  // as filters see it now

  // In the normal slot: every type but Rush. False when refused.
  static bool CastNormalHandsOnSkill(Character& character, int skillID, const SkillParams& params);
  static bool CastNormalHandsOnSkill(Character& character, int skillID, const Vector3& targetPosition,
                                     int targetGID = 0);
  static bool CastNormalHandsOnSkill(Character& character, int skillID, int targetGID);
  static bool CastRushHandsOnSkill(Character& character, int skillID, const SkillParams& params);
  static bool CastRushHandsOnSkill(Character& character, int skillID, const Vector3& castForward);

  static void FinishCharge(Character& character);  // the button was let go
  static void StopNormalHandsOnSkill(Character& character);
  static void StopNormalHandsOnSkillByType(Character& character, int skillType);
  static void FinishNormalHandsOnSkill(Character& character);
  static void StopRushHandsOnSkill(Character& character);
  static void FinishRushHandsOnSkill(Character& character);

  // Without a live caster. The id of the cast, 0 when refused.
  static int CastHandsOffSkill(Battle& battle, const RoleSnapshot& casterSnapshot, int id, const SkillParams& params);
  static int CastHandsOffSkill(Character& character, int id, const Vector3& castPosition, const Vector3& castForward,
                               const Vector3& targetPosition, int targetGID);
  static int CastHandsOffSkill(Character& character, int id, const Vector3& castPosition, const Vector3& targetPosition,
                               int targetGID);
  static void StopHandsOffSkill(Battle& battle, SkillData& skillData);
  static void FinishHandsOffSkill(Battle& battle, SkillData& skillData);
  static void FinishHandsOffSkillByGID(Battle& battle, int gid);
  static void ClearAllHandsOffSkill(Battle& battle);

  static void OnLearnSkill(Character& character, int skillID);
  static void OnForgetSkill(Character& character, int skillID);
  static void CheckSkillEnergyTopLimit(Character& character);
  static void ModifySkillEnergy(Character& character, int energy);
  static void ClearSkillEnergy(Character& character);
  static bool TryCostSkillEnergy(Character& character, int skillID);
};
DESCRIBE_CLASS(SkillManager)

}  // namespace Mordane

#pragma once
#include <map>

#include "mordane/characters/CharacterComponent.h"

namespace Mordane {

struct SkillData;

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

}  // namespace Mordane

#pragma once
#include <map>
#include <vector>

#include "fight/Character.h"

namespace Mordane {

class Skill;

// A character's notes for its decisions, shared by scripts and fight code. Other characters are kept by id.
class Blackboard : public CharacterComponent {
 public:
  static constexpr int ComponentType = static_cast<int>(CharacterComponentType::Blackboard);
  explicit Blackboard(Character& owner) : CharacterComponent(ComponentType, owner) {}

  float Duration = 0;
  float OriginalMoveSpeed = 0;   // unmodified; the run animation is scaled by it
  bool IsTriggerBattle = false;  // it fights
  float SearchRange = 0;
  int MaxComboCount = 1;
  int AIWarningID = 0;
  Ref<Skill> CurrentSkill;
  bool IsSetSkillTargetPoint = false;
  Vector3 SkillTargetPoint;
  Vector3 RushForward;
  bool IsCharge = false;
  double LastFillingBulletTime = 0;
  bool IsSummoner = false;

  Character* GetTarget() const;
  void SetTarget(Character* target);
  const Vector3& GetTargetPoint() const { return targetPoint; }
  void SetTargetPoint(const Vector3& point);  // moved onto the navigation mesh when that is near
  float GetStopDistance() const { return stopDistance; }
  void SetStopDistance(float distance);
  float GetStopDistanceSqr() const { return stopDistanceSqr; }
  Character* GetSummonLeader() const;
  void SetSummonLeader(Character* leader);
  std::vector<Character*> GetSummonMembers() const;  // those that still exist
  void SetSummonMembers(const std::vector<Character*>& members);
  void AddSummonMember(Character& member);
  void SetTargetChangedFunction(std::function<void(Character*)> function);
  void SetSkillTargetPosition(const Vector3& position);

 private:
  int targetID = 0, summonLeaderID = 0;
  std::vector<int> summonMemberIDs;
  Vector3 targetPoint;
  float stopDistance = 0.2f,
        stopDistanceSqr = 0.0625f;  // as the first fights were tuned; equal once StopDistance is set
  std::function<void(Character*)> onTargetChanged;
};
DESCRIBE_CLASS(Blackboard)

// Spacing of a formation.
struct FollowConfig : Counted {
  float FollowLineInterval = 2, FollowRowInterval = 1, FollowHeroOffset = 0;
};
DESCRIBE(FollowConfig, FollowLineInterval, FollowRowInterval, FollowHeroOffset)

// A follower of the hero.
class QuilbitBlackboard final : public Blackboard {
 public:
  explicit QuilbitBlackboard(Character& owner);

  int MemberIndex = -1;  // place in the hero's band
  Ref<FollowConfig> FollowData;
  int BattleMemberIndex = 1;  // place in its battle team
  Ref<FollowConfig> BattleFollowData;
  int BattleTeamMaxCount = 0;       // size of a team that it founds
  int NoQuilbitSkill = 0;           // its skill is usable at 0
  int AutoCheckMoveBackLeader = 0;  // returns to the leader that give the skill back
  bool IsArrivedFollowPoint = false, hasAddBeatBackBuff = false, hasAddTired = false;
  ScriptValue luaData;

  Character* GetLeader() const;
  void SetLeader(Character* leader);
  Character* GetBattleLeader() const;  // none when it leads a team itself
  void SetBattleLeader(Character* leader);
  bool IsBattleLeader() const { return GetBattleLeader() == nullptr; }
  void SetNoQuilbitSkill(bool isNoQuilbitSkill);  // counts: two suppressions need two releases

  Vector3 GetFollowPoint() const;
  Vector3 GetBattleFollowPoint() const;
  Vector3 GetBattleGroupFollowPoint() const;

  int GetSpecialState() const { return specialState; }  // QuilbitSpecialState bits
  bool IsSpecialState(int states) const { return (specialState & states) != 0; }
  void AddSpecialState(int state);
  void RemoveSpecialState(int state);

  // Run for every follower in each frame and at its end, although it is no listed component.
  void Update() override;
  void Destroy() override;

 private:
  int leaderID = 0, battleLeaderID = 0, specialState = 0;
};
DESCRIBE_CLASS(QuilbitBlackboard)

// The hero's band of followers: all, by unit type, those whose skill is usable, and their battle teams.
class HeroBlackboard final : public Blackboard {
 public:
  using Characters = std::vector<Character*>;
  struct BattleTeam {
    int leaderID = 0;
    std::vector<int> memberIDs;  // without the leader
    int maxCount = 0;            // with the leader
  };
  explicit HeroBlackboard(Character& owner) : Blackboard(owner) {}

  int FormationIndex = 0;

  void AddQuilbit(Character& character);
  void RemoveQuilbit(Character& character);
  void RemoveAllQuilbits();
  void RemoveQuilbits(int configID, int count);
  void SetQuilbitSkillValid(Character& character, bool isSkillValid);
  Characters GetAllQuilbits() const;  // in the order in which they joined
  int GetAllQuilbitCount() const { return static_cast<int>(allQuilbits.size()); }
  int GetQuilbitCount(int64_t unitTypes) const;  // a mask of 0 selects nobody
  int GetSkillValidQuilbitCount(int64_t unitTypes) const;
  int GetQuilbitCountWithConfigID(int configID) const;
  Characters GetQuilbits(int64_t unitTypes) const;
  Characters GetSkillValidQuilbits(int64_t unitTypes) const;
  std::vector<Characters> GetQuilbitsByBattleGroup(int64_t unitTypes, int exceptSpecialStates) const;
  Characters GetBattleMembers(const Character& battleLeader) const;
  Characters GetBattleQuilbitLeaders() const;

  void SetAddQuilbitCallback(std::function<void(Character*)> function) { onAddQuilbit = std::move(function); }
  void SetRemoveQuilbitCallback(std::function<void(Character*)> function) { onRemoveQuilbit = std::move(function); }
  void SetQuilbitSkillValidChangedCallback(std::function<void(Character*, bool)> function) {
    onQuilbitSkillValidChanged = std::move(function);
  }

 private:
  // By unit type, in the order in which the types came.
  template <class T>
  using ByUnitType = std::vector<std::pair<FightUnitType, std::vector<T>>>;

  std::vector<int> allQuilbits;
  ByUnitType<int> typeQuilbits, typeSkillValidQuilbits;
  ByUnitType<BattleTeam> battleQuilbitTeams;
  std::vector<int> battleQuilbitLeaders;
  std::function<void(Character*)> onAddQuilbit, onRemoveQuilbit;
  std::function<void(Character*, bool)> onQuilbitSkillValidChanged;
};
DESCRIBE_CLASS(HeroBlackboard)

}  // namespace Mordane

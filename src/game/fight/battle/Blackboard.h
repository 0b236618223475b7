#pragma once
#include <vector>

#include "characters/CharacterComponent.h"
#include "characters/CharacterManager.h"

namespace Mordane {

class Skill;

// What a character remembers for its decisions, shared by scripts and fight code. Other characters are kept by id.
class Blackboard : public CharacterComponent {
 public:
  static constexpr int ComponentType = static_cast<int>(CharacterComponentType::Blackboard);
  explicit Blackboard(Character& owner) : CharacterComponent(ComponentType, owner) {}

  float Duration = 0;
  float OriginalMoveSpeed = 0;   // without modifiers; the run animation is scaled by it
  bool IsTriggerBattle = false;  // true while it fights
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

  Character* GetTarget() const { return CharacterManager::GetCharacter(targetID); }
  void SetTarget(Character* target);
  const Vector3& GetTargetPoint() const { return targetPoint; }
  void SetTargetPoint(const Vector3& point);  // moved onto the navigation mesh if that is near
  float GetStopDistance() const { return stopDistance; }
  void SetStopDistance(float distance);
  float GetStopDistanceSqr() const { return stopDistanceSqr; }
  Character* GetSummonLeader() const { return CharacterManager::GetCharacter(summonLeaderID); }
  void SetSummonLeader(Character* leader);
  std::vector<Character*> GetSummonMembers() const;  // those that still exist
  void SetSummonMembers(const std::vector<Character*>& members);
  void AddSummonMember(Character& member);
  void SetTargetChangedFunction(std::function<void(Character*)> function) { onTargetChanged = std::move(function); }
  void SetSkillTargetPosition(const Vector3& position);
  void DropCallbacks() override { onTargetChanged = {}; }

 private:
  int targetID = 0, summonLeaderID = 0;
  std::vector<int> summonMemberIDs;
  Vector3 targetPoint;
  float stopDistance = 0.2f;
  float stopDistanceSqr = 0.0625f;  // not 0.2 squared, since the first fights were tuned with it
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
  int BattleTeamMaxCount = 0;       // largest size of a team that it founds, itself included
  int NoQuilbitSkill = 0;           // its skill is usable at 0
  int AutoCheckMoveBackLeader = 0;  // how many suppressions of its skill end near the leader
  bool IsArrivedFollowPoint = false, hasAddBeatBackBuff = false, hasAddTired = false;
  ScriptValue LuaData;  // its function "destroy" is called at the follower's end

  Character* GetLeader() const { return CharacterManager::GetCharacter(leaderID); }
  void SetLeader(Character* leader);
  // Null if it leads a team, or is in none.
  Character* GetBattleLeader() const { return CharacterManager::GetCharacter(battleLeaderID); }
  void SetBattleLeader(Character* leader);
  bool IsBattleLeader() const { return GetBattleLeader() == nullptr; }
  void SetNoQuilbitSkill(bool isNoQuilbitSkill);  // counts: two suppressions need two releases

  // Where the follower should stand; its present position if it has no leader.
  Vector3 GetFollowPoint() const;             // behind the hero, in a row of three
  Vector3 GetBattleFollowPoint() const;       // beside its battle leader, in double file
  Vector3 GetBattleGroupFollowPoint() const;  // around its battle leader, as table_quilbit says; zero if off there

  int GetSpecialState() const { return specialState; }  // QuilbitSpecialState bits
  bool IsSpecialState(int states) const { return (specialState & states) != 0; }
  void AddSpecialState(int state);  // does nothing if it has one of these already
  void RemoveSpecialState(int state);

  void Update() override;   // makes the skill usable again near the leader
  void Destroy() override;  // leaves the hero's band

 private:
  int leaderID = 0, battleLeaderID = 0, specialState = 0;
};
DESCRIBE_CLASS(QuilbitBlackboard)

// The hero's band of followers, with their unit types, their battle teams and whether their skills are usable. Lists
// are in order of joining; a list of several unit types has one type after the other. A unit-type mask of 0 selects
// nobody.
class HeroBlackboard final : public Blackboard {
 public:
  using Characters = std::vector<Character*>;
  explicit HeroBlackboard(Character& owner) : Blackboard(owner) {}

  int FormationIndex = 0;

  void AddQuilbit(Character& follower);  // throws if it has no QuilbitBlackboard
  void RemoveQuilbit(Character& follower);
  void RemoveAllQuilbits();                      // the last to join goes first
  void RemoveQuilbits(int configID, int count);  // the first `count` of this configuration
  void SetQuilbitSkillValid(Character& follower, bool isSkillValid);

  Characters GetAllQuilbits() const;
  int GetAllQuilbitCount() const { return static_cast<int>(allQuilbits.size()); }
  int GetQuilbitCount(int64_t unitTypes) const;
  int GetSkillValidQuilbitCount(int64_t unitTypes) const;
  int GetQuilbitCountWithConfigID(int configID) const;
  Characters GetQuilbits(int64_t unitTypes) const;
  Characters GetSkillValidQuilbits(int64_t unitTypes) const;
  // Returns a list for each team, with its leader first. Leaves out followers in one of the special states.
  std::vector<Characters> GetQuilbitsByBattleGroup(int64_t unitTypes, int exceptSpecialStates) const;
  Characters GetBattleMembers(const Character& battleLeader) const;  // without the leader
  Characters GetBattleQuilbitLeaders() const;

  void SetAddQuilbitCallback(std::function<void(Character*)> function) { onAddQuilbit = std::move(function); }
  void SetRemoveQuilbitCallback(std::function<void(Character*)> function) { onRemoveQuilbit = std::move(function); }
  void SetQuilbitSkillValidChangedCallback(std::function<void(Character*, bool)> function) {
    onQuilbitSkillValidChanged = std::move(function);
  }
  void DropCallbacks() override {
    Blackboard::DropCallbacks();
    onAddQuilbit = onRemoveQuilbit = {};
    onQuilbitSkillValidChanged = {};
  }

 private:
  struct BattleTeam {
    int leaderID = 0;
    std::vector<int> memberIDs;  // without the leader
    int maxCount = 0;            // with the leader
  };
  // The followers of one unit type.
  struct Unit {
    FightUnitType type{};
    std::vector<int> all, skillValid;
    std::vector<BattleTeam> teams;
  };
  Unit* FindUnit(const Character& follower);  // the unit that lists it, even if its unit type has changed
  std::vector<int> Select(int64_t unitTypes, std::vector<int> Unit::* list) const;
  void JoinTeam(Unit& unit, int followerID, QuilbitBlackboard& notes);
  void LeaveTeam(Unit& unit, int followerID, const QuilbitBlackboard& notes);
  void Promote(int followerID);  // makes it the leader of its team
  void SetSkillValid(Unit& unit, Character& follower, bool isSkillValid);

  std::vector<int> allQuilbits;
  std::vector<Unit> units;  // in order of the first follower of each type
  std::vector<int> battleQuilbitLeaders;
  std::function<void(Character*)> onAddQuilbit, onRemoveQuilbit;
  std::function<void(Character*, bool)> onQuilbitSkillValidChanged;
};
DESCRIBE_CLASS(HeroBlackboard)

}  // namespace Mordane

#pragma once
#include <vector>

#include "mordane/characters/FightTypes.h"

// Followers and summons, by who leads them.
namespace Mordane {

class Fighter;

int SummonMonster(Fighter& leader, int skillID, int monsterID, const Vector3& position,
                  const Vector3& forward);  // asks the leader's script to do it; 0 without one
int GetSummonMonsterCount(const Fighter& fighter);
std::vector<Fighter*> GetSummonMonstersSkillValidByUnitTypes(const Fighter& fighter, int64_t unitTypes);
std::vector<Fighter*> GetFollowSoldiers(const Fighter& fighter);
std::vector<Fighter*> GetFollowSoldiersByUnitTypes(const Fighter& fighter, int64_t unitTypes);  // 0 selects nobody
int GetFollowSoldierCountByUnitTypes(const Fighter& fighter, int64_t unitTypes);
std::vector<Fighter*> GetFollowSoldiersSkillValidByUnitTypes(const Fighter& fighter, int64_t unitTypes);
bool IsExistsFollowSoldiersSkillValidByUnitTypes(const Fighter& fighter, int64_t unitTypes);
std::vector<Fighter*> GetFollowSoldiersCombineValidByUnitTypes(const Fighter& fighter, int64_t unitTypes);
std::vector<std::vector<Fighter*>> GetFollowSoldierGroupsCombineValidByUnitTypes(const Fighter& fighter,
                                                                                 int64_t unitTypes);
std::vector<Fighter*> GetFollowOrSummonSoldiersBulletValidByUnitTypes(const Fighter& fighter, int64_t unitTypes);
Fighter* GetLeader(Fighter* fighter);  // of a follower: its leader or none; of others: itself
Fighter* GetLeaderByGID(int gid);

void EnableQuilbitSpecialState(Fighter& fighter, bool isEnable);  // a follower's QuilbitSpecialState::Invisible
// Takes a follower out of the fight while it is a shot or part of a combined unit, and puts it back.
void EnableSoldierBulletState(Fighter& fighter, bool isEnable);
inline void EnableSoldierCombineState(Fighter& fighter, bool isEnable) { EnableSoldierBulletState(fighter, isEnable); }
// Puts followers into a summon of their leader. They come out when it dies or leaves, or when the leader leaves.
void CombineSoldiers(Fighter& leader, int summonGID, std::vector<Fighter*> soldiers);
void EnableSoldierTiredState(Fighter& fighter, bool isEnable);
// Holds a fighter where it is: it can't act, and nobody can target or hurt it.
void EnableFixationCharacter(Fighter& fighter, bool isEnable);

}  // namespace Mordane

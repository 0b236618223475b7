#pragma once
#include "fight/records/Buff.h"

// What the skills and buffs share that command a band of followers.
namespace Mordane {

// A follower that a cast or buff has taken in hand. It is the owner of all that the record holds and plays on that
// follower, so it must stay at its address.
struct HeldFollower {
  int gid = 0;  // 0 once it was let go

  // None once it has left the battle or was let go.
  Character* Get() const { return Battle::GetInstance().GetCharacter(gid); }
  // Gives back all that is held on it, also outside the battle. The follower, if Get had one.
  Character* LetGo(FightRecord& record);
  // The same on walkable ground near its place, or else at `fallback`.
  Character* PutDown(FightRecord& record, const Vector3& fallback);
};

// The columns of those who fly apart when a formation or a combined unit breaks up.
struct ScatterColumns {
  List<int> soldierRushFinishBuffIDs;  // for each of them; their target position is where it is to land
  float soldierSeparateMinDistance = 0, soldierSeparateMaxDistance = 0;  // along x and along z

  Vector3 DrawOffset() const;  // of one landing point, by the battle's dice
  void Throw(Character& follower, const Vector3& landing) const;
};
DESCRIBE(ScatterColumns, soldierRushFinishBuffIDs, soldierSeparateMinDistance, soldierSeparateMaxDistance)

// For rows in which a mask of 0 means any follower.
int64_t OrAllSoldiers(int64_t unitTypes);

// The offset of a place from the middle of a formation that faces `forward`. When the points run out they are taken
// again; without any, all places are the middle.
Vector3 GetFormationOffset(const std::vector<Vector3>& formation, size_t place, const Vector3& forward);
// Puts a follower at one of `count` even places around the hero; the first lies towards +z, whatever the hero faces.
void PlaceOnCircle(Character& follower, const Character& hero, float radius, size_t place, size_t count);

// How much of a gathering is done. One without a time is done at once.
inline float GetGatheredPart(int64_t usedTime, int gatherTime) {
  return gatherTime > 0 ? static_cast<float>(usedTime) / static_cast<float>(gatherTime) : 1;
}

// Whether a timeline that `owner` waits for will still tell its end: not one that is missing or that a script stopped.
bool IsPlaying(const FightRecord& record, const void* owner);

}  // namespace Mordane

#pragma once
#include "mordane/fight/battle/FightRecord.h"
#include "mordane/foundation/RowIDs.h"

// Shared by the skills and buffs that command a band of followers.
namespace Mordane {

// A follower that a cast or buff has taken in hand. This object is the owner of all that the record holds and plays on
// the follower, so it must stay at its address.
struct HeldFollower {
  int gid = 0;  // 0 once it was let go

  // Returns null once the follower has left the battle or was let go.
  Fighter* Get() const;
  // Takes back all that is held on the follower, even outside the battle. Returns the follower, or null if it has left.
  Fighter* LetGo(FightRecord& record);
  // The same, but first puts the follower on walkable ground near its place, or else at `fallback`.
  Fighter* PutDown(FightRecord& record, const Vector3& fallback);
};

// How followers fly apart when a formation or a combined unit breaks up.
struct ScatterColumns {
  BuffIDs soldierRushFinishBuffIDs;      // added to each follower; their target position is where it lands
  float soldierSeparateMinDistance = 0;  // how far they fly at least, along x and along z
  float soldierSeparateMaxDistance = 0;  // how far they fly at most, along x and along z

  Vector3 DrawOffset() const;  // returns a random offset for one landing point
  void Throw(Fighter& follower, const Vector3& landing) const;
};
DESCRIBE(ScatterColumns, soldierRushFinishBuffIDs, soldierSeparateMinDistance, soldierSeparateMaxDistance)

// Returns the mask, or that of all followers if it is 0.
int64_t OrAllSoldiers(int64_t unitTypes);

// Returns the offset of a place from the middle of a formation that faces `forward`. When the points run out, they are
// used again. Without any, all places are the middle.
Vector3 GetFormationOffset(const std::vector<Vector3>& formation, size_t place, const Vector3& forward);
// Puts a follower at one of `count` even places around the hero; the first lies towards +z, whatever the hero faces.
void PlaceOnCircle(Fighter& follower, const Fighter& hero, float radius, size_t place, size_t count);

// Returns how much of a gathering is done; 1 is all. Without a time it is done at once.
inline float GetGatheredPart(int64_t usedTime, int gatherTime) {
  return gatherTime > 0 ? static_cast<float>(usedTime) / static_cast<float>(gatherTime) : 1;
}

// Returns whether the timeline that `owner` waits for still plays. One that is missing, or that a script has stopped,
// never tells of its end.
bool IsPlaying(const FightRecord& record, const void* owner);

}  // namespace Mordane

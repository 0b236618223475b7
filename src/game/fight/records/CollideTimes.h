#pragma once
#include <vector>

#include "characters/FightTypes.h"

namespace Mordane {

class Character;

// Lets a mover or a shot hit the same fighter again only after an interval.
class CollideTimes {
 public:
  bool HasMet(const Character& target) const { return Find(target); }
  // Return whether at least the interval, or more than it, has passed since the last hit.
  bool HasPassed(const Character& target, int64_t now, int interval) const;
  bool HasPassedMoreThan(const Character& target, int64_t now, int interval) const;
  void Set(const Character& target, int64_t now);
  int GetCount() const { return count; }
  // The rule of rushes: true, and the hit is recorded, if `met` is an enemy of these unit types and the interval of the
  // row has passed.
  bool TryHit(int moverGID, FightCampType camp, int64_t unitTypes, const Character& met, int64_t now, int interval);

 private:
  struct Entry {
    int gid;
    int64_t time;
  };
  const Entry* Find(const Character& target) const;

  static constexpr int Few = 4;  // up to this many need no heap memory
  int count = 0;
  Entry first[Few]{};
  std::vector<Entry> others;
};

}  // namespace Mordane

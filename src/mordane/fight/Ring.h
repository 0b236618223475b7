#pragma once
#include <set>

#include "mordane/fight/records/FightEffect.h"
#include "mordane/foundation/RowIDs.h"

namespace Mordane {

// A ring whose radius follows a curve. It hits each fighter that its band passes over, once.
struct RingColumns {
  float annulusWidth = 0;  // width of the ring's band
  CurveID curveID;         // the curve of its radius over time
  int totalTime = 0;       // milliseconds that it lasts
  int zoomOutTime = 0;     // milliseconds after which everybody can be hit once more; below 1 means never
  int64_t unitTypes = 0;   // whom it hits, a mask of CharacterType; 0 for all
  List<Ref<FightEffectConf>> effectConfs;  // fired at each fighter that it hits
  // Without a curve or without time, the ring does not grow, and may be meant to strike only once. Without effects, it
  // is only a show.
  const char* FindMistake() const {
    const bool mayBeMeant = annulusWidth > 0 || curveID == 0 || effectConfs.empty();
    return mayBeMeant ? nullptr : "has no annulusWidth, so it passes over nobody";
  }
};
DESCRIBE(RingColumns, annulusWidth, curveID, totalTime, zoomOutTime, unitTypes, effectConfs)

// One such ring, as the state of a buff or cast, which keeps the time and fires the effects.
class Ring {
 public:
  // Sets the radius for `time` and scales the first effect of the timeline to it.
  void Grow(const RingColumns& columns, int time, int timelineID, float radiusRatio = 1);

  // Returns the fighters hit now, in order of entry: those that `caster` may target, that touch a band of this width
  // but not the disc inside it, and that were not hit before.
  std::vector<Fighter*> Sweep(const RingColumns& columns, const RoleSnapshot& caster, int targetType,
                              const Vector3& center, float width);

 private:
  int age = 0;
  float radius = 0;
  bool isZoomOut = false;
  std::set<int> hitGIDs;
};

}  // namespace Mordane

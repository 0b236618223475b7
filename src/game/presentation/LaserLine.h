#pragma once
#include "Mordane.h"

namespace Mordane {

// The laser that the first effect of a timeline shows, for a buff or cast that aims it tick by tick.
class LaserLine {
 public:
  explicit LaserLine(int itsTimelineID = 0) : timelineID(itsTimelineID) {}
  // False, and nothing happens, before the effect is in sight, after the timeline's end, and for an effect without a
  // LaserEffect.
  bool Draw(const Vector3& start, const Vector3& end);

 private:
  int timelineID;
  bool isInitialized = false;
};

}  // namespace Mordane

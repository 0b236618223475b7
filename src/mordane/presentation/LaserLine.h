#pragma once
#include "mordane/foundation/Modules.h"

namespace Mordane {

// The laser that the first effect of a timeline shows, for a buff or cast that aims it tick by tick.
class LaserLine {
 public:
  explicit LaserLine(int itsTimelineID = 0) : timelineID(itsTimelineID) {}
  // Returns false and does nothing if the effect has not loaded yet or has no LaserEffect, or if the timeline has
  // ended.
  bool Draw(const Vector3& start, const Vector3& end);

 private:
  int timelineID;
  bool isInitialized = false;
};

}  // namespace Mordane

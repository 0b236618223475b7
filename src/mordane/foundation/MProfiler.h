#pragma once
#include "mordane/foundation/Singleton.h"

namespace Mordane {

// Marks the start and end of the heavy queries of a fight for a profiler. This build has none: the calls cost nothing.
class MProfiler : public Corvane::Singleton<MProfiler> {
 public:
  bool Start() { return true; }
  void Stop() {}
  void SetEnableSample(bool) {}
  void BeginSample(const char*) {}
  void EndSample() {}
  void AddStatistics(const char*, int) {}
  void WriteCsvFile() {}
};
DESCRIBE(MProfiler)

}  // namespace Mordane

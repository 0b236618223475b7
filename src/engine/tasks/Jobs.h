#pragma once
#include <functional>

namespace engine {

// Work for the worker threads: one step for each index, in any order and side by side. A step throws nothing, touches
// no Ref and writes only what belongs to its index; the main thread leaves all that alone until the job is complete.
class ParallelJob {
 public:
  explicit ParallelJob(std::function<void(int index)> itsStep) : step(std::move(itsStep)) {}
  ParallelJob(const ParallelJob&) = delete;
  ~ParallelJob() { Complete(); }

  // Starts a run over 0 to count - 1, after its earlier one. A thread takes so many indices at a time.
  void Schedule(int count, int innerBatch);
  void Complete();  // waits for the run, and lends a hand

 private:
  friend class Workers;
  const std::function<void(int index)> step;
  bool isScheduled = false;
  int count = 0, innerBatch = 1, next = 0, left = 0;  // under the lock of the workers
};

}  // namespace engine

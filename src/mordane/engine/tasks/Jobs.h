#pragma once
#include <functional>

namespace Mordane::Engine {

// Work for the worker threads: one step for each index, in any order and in parallel. A step must not throw or touch a
// Ref, and may write only the data of its index. The main thread must not touch that data until the job is complete.
class ParallelJob {
 public:
  explicit ParallelJob(std::function<void(int index)> itsStep) : step(std::move(itsStep)) {}
  ParallelJob(const ParallelJob&) = delete;
  ~ParallelJob() { Complete(); }

  // Completes the earlier run and starts a new one over 0 to count - 1. A thread takes `innerBatch` indices at a time.
  void Schedule(int count, int innerBatch);
  void Complete();  // waits for the run, and helps with it

 private:
  friend class Workers;
  const std::function<void(int index)> step;
  bool isScheduled = false;
  int count = 0, innerBatch = 1, next = 0, left = 0;  // guarded by the lock of Workers
};

}  // namespace Mordane::Engine

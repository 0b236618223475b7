/*
 * Spreads the steps of a ParallelJob over two detached threads and the thread that completes it.
 * Schedule queues the job, and threads take batches of its indices under one mutex. Complete takes
 * batches too, then sleeps until the last one is finished.
 */
#include "mordane/engine/tasks/Jobs.h"

#include <condition_variable>
#include <mutex>
#include <thread>

namespace Mordane::Engine {

class Workers {
 public:
  static Workers& Get() {
    static Workers& workers = *new Workers;  // never freed: its threads sleep on until the process ends
    return workers;
  }

  void Add(ParallelJob& job, int count, int innerBatch) {
    const std::lock_guard lock(mutex);
    job.count = job.left = count;
    job.innerBatch = innerBatch;
    job.next = 0;
    open.push_back(&job);
    hasWork.notify_all();
  }

  void Complete(ParallelJob& job) {
    std::unique_lock lock(mutex);
    while (job.next < job.count) RunBatch(job, lock);
    hasFinished.wait(lock, [&] { return job.left == 0; });
  }

 private:
  static constexpr int Count = 2;

  Workers() {
    for (int i = 0; i < Count; ++i) std::thread([this] { Work(); }).detach();
  }

  void Work() {
    for (std::unique_lock lock(mutex);;) {
      hasWork.wait(lock, [&] { return !open.empty(); });
      RunBatch(*open.front(), lock);
    }
  }

  // Needs the lock held and returns with it held, but runs the steps without it. A count of 10 in
  // batches of 4 is taken as 0 to 3, 4 to 7 and 8 to 9.
  void RunBatch(ParallelJob& job, std::unique_lock<std::mutex>& lock) {
    const int first = job.next, end = first + std::min(job.innerBatch, job.count - first);
    job.next = end;
    if (end == job.count) std::erase(open, &job);
    lock.unlock();
    for (int index = first; index < end; ++index) job.step(index);
    lock.lock();
    // Still under the lock, so the thread in Complete cannot return and destroy the job before
    // this line is through with it.
    if ((job.left -= end - first) == 0) hasFinished.notify_all();
  }

  std::mutex mutex;
  std::condition_variable hasWork, hasFinished;
  std::vector<ParallelJob*> open;  // jobs with indices that no thread has taken yet
};

void ParallelJob::Schedule(int newCount, int newInnerBatch) {
  // The earlier run must end first, since Add resets the counters it uses.
  Complete();
  isScheduled = newCount > 0;
  if (isScheduled) Workers::Get().Add(*this, newCount, std::max(newInnerBatch, 1));
}

void ParallelJob::Complete() {
  if (std::exchange(isScheduled, false)) Workers::Get().Complete(*this);
}

}  // namespace Mordane::Engine

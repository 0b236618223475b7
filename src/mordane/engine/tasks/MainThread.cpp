/*
 * Keeps functions from several threads in one locked queue until RunPosted takes them all out and
 * runs them.
 */
#include "mordane/engine/tasks/MainThread.h"

#include <unistd.h>

#include <mutex>

#include "mordane/engine/Log.h"

namespace Mordane::Engine {

namespace {

struct Queue {
  std::mutex lock;
  std::vector<std::function<void()>> posted;
};
Queue& Get() {
  static Queue& queue = *new Queue;  // never freed: threads may post while the process ends
  return queue;
}

std::vector<std::function<void()>> TakePosted() {
  const std::lock_guard locked(Get().lock);
  return std::exchange(Get().posted, {});
}

}  // namespace

void MainThread::Post(std::function<void()> work) {
  const std::lock_guard locked(Get().lock);
  Get().posted.push_back(std::move(work));
}

bool MainThread::IsCurrent() {
  // On Linux the main thread's id equals the process id; each thread compares them only once.
  thread_local const bool isMain = gettid() == getpid();
  return isMain;
}

void MainThread::RunPosted() {
  // The lock is released before the work runs, so the work may itself call Post.
  for (const auto& work : TakePosted()) Guard("posted work", work);
}

void MainThread::DropPosted() { TakePosted(); }

}  // namespace Mordane::Engine

#include "mordane/engine/tasks/Task.h"

#include "mordane/engine/Clock.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/tasks/TaskCancelled.h"

namespace Mordane::Engine {

namespace {

// Never freed, so that nothing the coroutines hold is destroyed after other statics.
struct State {
  std::map<uint64_t, std::coroutine_handle<>> waiting;  // by number, so that a dropped one is never resumed
  uint64_t lastWait = 0;
  std::multimap<int64_t, TaskSource<>> delays;  // by the uptime at which they end
};
State& Get() {
  static State& state = *new State;
  return state;
}

}  // namespace

void TaskState::Then(std::function<void()> next) { done ? next() : followers.push_back(std::move(next)); }

void TaskState::ThenResume(std::coroutine_handle<> waiting) {
  const uint64_t number = ++Get().lastWait;
  Get().waiting.emplace(number, waiting);
  followers.push_back([number] {
    if (const auto found = Get().waiting.extract(number)) found.mapped().resume();
  });
}

void TaskState::Finish() {
  done = true;
  for (const auto& next : std::exchange(followers, {})) Guard("after a task", next);
}

void Detach(std::shared_ptr<TaskState> task) {
  task->Then([&ended = *task] {  // safe, since the task holds this callback and is held while it runs
    if (!ended.error) return;
    try {
      std::rethrow_exception(ended.error);
    } catch (const TaskCancelled&) {
    } catch (...) {
      LogException(ended.error);
    }
  });
}

Task<> Delay(int64_t milliseconds) {
  constexpr int64_t never = int64_t{1} << 50;
  return Get()
      .delays.emplace(Clock::UptimeMilliseconds() + std::clamp<int64_t>(milliseconds, 0, never), TaskSource<>())
      ->second.GetTask();
}

void TaskSteps::EndDelays() {
  auto& delays = Get().delays;
  std::vector<TaskSource<>> due;  // taken out first: a delay of 0 that one of them starts waits for the next frame
  while (!delays.empty() && delays.begin()->first <= Clock::UptimeMilliseconds())
    due.push_back(delays.extract(delays.begin()).mapped());
  for (const TaskSource<>& delay : due) delay.SetResult();
}

void TaskSteps::DropAll() {
  auto& waiting = Get().waiting;
  while (!waiting.empty()) waiting.extract(std::prev(waiting.end())).mapped().destroy();
  Get().delays.clear();
}

}  // namespace Mordane::Engine

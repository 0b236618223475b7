#pragma once
#include <coroutine>
#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

// Work that completes later, with a result or an error:
//
//   Task<std::string> Motto(std::string url) {
//     const HttpResponse response = co_await Http::Fetch({.url = url});
//     if (!response.Succeeded()) throw std::runtime_error(response.error);
//     co_return response.body;
//   }
//   Detach(ShowMotto());   // nobody waits: an error goes to the log
//
// A task starts inside the call and runs up to its first real wait. It goes on whether or not anybody keeps it, always
// on the main thread, until it is done or the world ends. Take arguments by value, and make no task of a lambda with
// captures: references and captures are gone after the first wait.
namespace Mordane::Engine {

template <class T = void>
class Task;

// What a task shares with the callers that wait for it.
class TaskState {
 public:
  bool IsDone() const { return done; }
  // Runs `next` when the task is done, after earlier callbacks; at once if it is done already.
  void Then(std::function<void()> next);
  void ThenResume(std::coroutine_handle<> waiting);
  void Finish();
  std::exception_ptr error;

 private:
  bool done = false;
  std::vector<std::function<void()>> followers;
};

template <class T>
struct TaskResult : TaskState {
  std::optional<std::conditional_t<std::is_void_v<T>, std::monostate, T>> value;
};

template <class T>
struct TaskPromiseBase {
  std::shared_ptr<TaskResult<T>> state = std::make_shared<TaskResult<T>>();
  Task<T> get_return_object() { return Task<T>(state); }
  std::suspend_never initial_suspend() noexcept { return {}; }
  void unhandled_exception() { state->error = std::current_exception(); }
  // Waiting callers go on only after the task's locals and arguments are destroyed.
  struct End : std::suspend_always {
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> task) noexcept {
      const auto kept = std::move(task.promise().state);
      task.destroy();
      kept->Finish();
    }
  };
  End final_suspend() noexcept { return {}; }
};
template <class T>
struct TaskPromise : TaskPromiseBase<T> {
  void return_value(T value) { this->state->value.emplace(std::move(value)); }
};
template <>
struct TaskPromise<void> : TaskPromiseBase<void> {
  void return_void() {}
};

// Copies refer to the same task. Any number of callers may wait for it, and each gets a copy of the result or the
// error.
template <class T>
class [[nodiscard]] Task {
 public:
  using promise_type = TaskPromise<T>;
  explicit Task(std::shared_ptr<TaskResult<T>> shared) : state(std::move(shared)) {}

  bool IsDone() const { return state->IsDone(); }
  std::exception_ptr GetError() const { return state->error; }
  // Returns the result of a task that is done, or throws its error.
  T Get() const {
    if (!IsDone()) throw std::logic_error("the task is not done");
    if (state->error) std::rethrow_exception(state->error);
    if constexpr (!std::is_void_v<T>) return *state->value;
  }
  void Then(std::function<void()> next) const { state->Then(std::move(next)); }

  bool await_ready() const { return IsDone(); }
  void await_suspend(std::coroutine_handle<> waiting) const { state->ThenResume(waiting); }
  T await_resume() const { return Get(); }

 private:
  template <class U>
  friend void Detach(const Task<U>& task);
  std::shared_ptr<TaskResult<T>> state;
};

// A task that is completed by hand, on the main thread, for replies that come through callbacks. Only the first result
// or error counts, and waiting callers go on inside that call. Copies refer to the same source.
template <class T = void>
class TaskSource {
 public:
  Task<T> GetTask() const { return Task<T>(state); }
  bool IsDone() const { return state->IsDone(); }

  template <class... Value>
  void SetResult(Value&&... value) const {
    if (IsDone()) return;
    state->value.emplace(std::forward<Value>(value)...);
    std::shared_ptr(state)->Finish();  // a copy, since a waiting caller may destroy this source
  }
  void SetError(std::exception_ptr error) const {
    if (IsDone()) return;
    state->error = std::move(error);
    std::shared_ptr(state)->Finish();
  }

 private:
  std::shared_ptr<TaskResult<T>> state = std::make_shared<TaskResult<T>>();
};

// For a task that nobody waits for: its error is logged as an exception, "DovraException: no such user".
void Detach(std::shared_ptr<TaskState> task);
template <class T>
void Detach(const Task<T>& task) {
  Detach(task.state);
}

// Ends at the start of the first frame after this much real time, as Clock counts it.
Task<> Delay(int64_t milliseconds);

// Returns 0 or 1 for the task that is done first, with a result or an error. The other one goes on.
//   if (co_await FirstOf(reply, Delay(10'000)) == 1) throw Timeout();
template <class A, class B>
Task<int> FirstOf(const Task<A>& first, const Task<B>& second) {
  const TaskSource<int> winner;
  first.Then([winner] { winner.SetResult(0); });
  second.Then([winner] { winner.SetResult(1); });
  return winner.GetTask();
}

// Called by World.
struct TaskSteps {
  static void EndDelays();
  // Ends every waiting task where it is: its locals are destroyed, and it is never done.
  static void DropAll();
};

}  // namespace Mordane::Engine

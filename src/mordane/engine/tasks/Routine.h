#pragma once
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

// Work that goes on over several frames:
//
//   Routine Splash() {
//     co_await Seconds(2);
//     while (IsStarting()) co_await EndOfFrame();
//     OpenLogin();
//   }
//   StartRoutine(Splash());          // or component.StartRoutine(Splash()): ends with its object
//
// The first part runs inside the call of StartRoutine. An error ends the routine and is logged. A lambda must take what
// it needs as arguments: its captures are gone after the first wait.
namespace Mordane::Engine {

class Routine {
 public:
  struct Wait {
    enum Kind { NextFrame, EndOfFrame, Seconds, RealSeconds, Until } kind = NextFrame;
    float seconds = 0;
    std::function<bool()> isDone;

    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<struct RoutinePromise> routine);  // *this lives until the wait is over
    void await_resume() const {}
  };
  using promise_type = RoutinePromise;

  Routine() = default;
  Routine(Routine&& other) noexcept : handle(std::exchange(other.handle, nullptr)) {}
  Routine& operator=(Routine&& other) noexcept;
  ~Routine();

 private:
  friend struct RoutinePromise;
  friend struct RoutineSteps;
  explicit Routine(std::coroutine_handle<RoutinePromise> made) : handle(made) {}
  std::coroutine_handle<RoutinePromise> handle;
};

// Waits for the next frame, wherever in this frame the wait begins.
inline Routine::Wait NextFrame() { return {}; }
// Waits until this frame is rendered; if it is already, until the next one is.
inline Routine::Wait EndOfFrame() { return {Routine::Wait::EndOfFrame, 0, {}}; }
inline Routine::Wait Seconds(float scaled) { return {Routine::Wait::Seconds, scaled, {}}; }
inline Routine::Wait RealSeconds(float seconds) { return {Routine::Wait::RealSeconds, seconds, {}}; }
// Waits until `isDone` returns true, for requests and other routines: Until([&] { return !request.IsRunning(); }). It
// is asked in each frame from the next one on, and again whenever another routine has ended.
inline Routine::Wait Until(std::function<bool()> isDone) { return {Routine::Wait::Until, 0, std::move(isDone)}; }

// Refers to a started routine, and may outlive it.
class RoutineHandle {
 public:
  bool IsRunning() const;
  void Stop();  // may be called from inside the routine: it ends at its next wait

 private:
  friend struct RoutineSteps;
  std::weak_ptr<struct RunningRoutine> running;
};

RoutineHandle StartRoutine(Routine routine);

// Called by World and Component.
struct RoutineSteps {
  static RoutineHandle Start(Routine routine, class Component* host);
  static void Resume();
  static void ResumeAtEndOfFrame();
  static void StopAll();
  static void StopHostedBy(const Component& host);
};

struct RoutinePromise {
  RunningRoutine* running = nullptr;
  Routine get_return_object() { return Routine(std::coroutine_handle<RoutinePromise>::from_promise(*this)); }
  std::suspend_always initial_suspend() noexcept { return {}; }
  std::suspend_always final_suspend() noexcept { return {}; }
  void return_void() {}
  void unhandled_exception() { error = std::current_exception(); }
  std::exception_ptr error;
};

}  // namespace Mordane::Engine

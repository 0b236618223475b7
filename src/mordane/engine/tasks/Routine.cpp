#include "mordane/engine/tasks/Routine.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/objects/SceneObject.h"

namespace Mordane::Engine {

struct RunningRoutine {
  std::coroutine_handle<RoutinePromise> handle;  // null once it has ended
  Ref<Component> host;
  Routine::Wait* wait = nullptr;  // lives in the coroutine
  int64_t earliestFrame = 0;      // the first frame in which the wait may end
  bool isOnStack = false;
  bool isStopped = false;

  void Resume();
  void ResumeIfOver();
  void Stop();
  void End();
};

namespace {

// The routines in the order of their start. Never freed, so that nothing they hold is destroyed after other statics.
std::vector<std::shared_ptr<RunningRoutine>>& All() {
  static auto& all = *new std::vector<std::shared_ptr<RunningRoutine>>;
  return all;
}

int64_t endedFrame = -1;  // the frame whose end-of-frame routines ran last
int endings = 0;          // how many routines have ended so far

bool IsOver(const Routine::Wait& wait) {
  constexpr float rounding = 1e-5f;  // a sum of frames may miss the wanted time by this much
  switch (wait.kind) {
    case Routine::Wait::Seconds:
    case Routine::Wait::RealSeconds: return wait.seconds <= rounding;
    case Routine::Wait::Until: return wait.isDone();
    default: return true;
  }
}

// Routines may start and end others meanwhile: new ones are added at the end, ended ones stay until the next frame.
template <class F>
void ForEachDue(F use) {
  for (size_t i = 0; i < All().size(); ++i) {
    const auto routine = All()[i];
    if (routine->handle && !routine->isOnStack && routine->earliestFrame <= Time::frame) use(*routine);
  }
}

}  // namespace

void RunningRoutine::Resume() {
  isOnStack = true;
  handle.resume();
  isOnStack = false;
  if (handle.done() || isStopped) End();
}

void RunningRoutine::ResumeIfOver() {
  bool isOver = false;
  isOnStack = true;
  try {
    isOver = IsOver(*wait);
  } catch (const std::exception&) {
    handle.promise().error = std::current_exception();
    isStopped = true;
  }
  isOnStack = false;
  if (isStopped)
    End();
  else if (isOver)
    Resume();
}

void RunningRoutine::Stop() {
  isStopped = true;
  if (handle && !isOnStack) End();
}

void RunningRoutine::End() {
  ++endings;
  isStopped = true;
  const auto ended = std::exchange(handle, nullptr);
  if (const std::exception_ptr error = ended.promise().error)
    Guard([&] { return host.Raw() ? host.Raw()->Label() : "routine"; }, [&] { std::rethrow_exception(error); });
  ended.destroy();
  host = nullptr;
}

Routine& Routine::operator=(Routine&& other) noexcept {
  std::swap(handle, other.handle);
  return *this;
}

Routine::~Routine() {
  if (handle) handle.destroy();
}

void Routine::Wait::await_suspend(std::coroutine_handle<RoutinePromise> routine) {
  RunningRoutine& running = *routine.promise().running;
  running.wait = this;
  running.earliestFrame = kind == EndOfFrame && endedFrame != Time::frame ? Time::frame : Time::frame + 1;
}

bool RoutineHandle::IsRunning() const {
  const auto routine = running.lock();
  return routine && !routine->isStopped;
}

void RoutineHandle::Stop() {
  if (const auto routine = running.lock()) routine->Stop();
}

RoutineHandle StartRoutine(Routine routine) { return RoutineSteps::Start(std::move(routine), nullptr); }

RoutineHandle RoutineSteps::Start(Routine routine, Component* host) {
  RoutineHandle handle;
  if (!routine.handle) return handle;
  const auto running = std::make_shared<RunningRoutine>();
  running->handle = std::exchange(routine.handle, nullptr);
  running->handle.promise().running = running.get();
  running->host = host;
  handle.running = running;
  All().push_back(running);
  running->Resume();
  return handle;
}

void RoutineSteps::Resume() {
  std::erase_if(All(), [](const auto& routine) { return !routine->handle; });
  ForEachDue([](RunningRoutine& routine) {
    if (routine.wait->kind == Routine::Wait::Seconds) routine.wait->seconds -= Time::delta;
    if (routine.wait->kind == Routine::Wait::RealSeconds) routine.wait->seconds -= Time::unscaledDelta;
  });
  // A routine that waits for one that has just ended goes on in the same frame.
  int endingsBefore;
  do {
    endingsBefore = endings;
    ForEachDue([](RunningRoutine& routine) {
      if (routine.wait->kind != Routine::Wait::EndOfFrame) routine.ResumeIfOver();
    });
  } while (endings != endingsBefore);
}

void RoutineSteps::ResumeAtEndOfFrame() {
  endedFrame = Time::frame;
  ForEachDue([](RunningRoutine& routine) {
    if (routine.wait->kind == Routine::Wait::EndOfFrame) routine.Resume();
  });
}

void RoutineSteps::StopAll() {
  for (size_t i = 0; i < All().size(); ++i) std::shared_ptr(All()[i])->Stop();
  endedFrame = -1;
}

void RoutineSteps::StopHostedBy(const Component& host) {
  for (size_t i = 0; i < All().size(); ++i)
    if (const auto routine = All()[i]; routine->host.Raw() == &host) routine->Stop();
}

}  // namespace Mordane::Engine

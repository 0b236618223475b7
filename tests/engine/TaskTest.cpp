/*
 * Runs coroutine tasks, work posted from threads and the clock against a world that the tests step
 * by hand, so time passes only as far as they say. Tasks and log lines write to one list of texts,
 * whose order shows what ran when. The world is cleared before and after each test, which ends
 * leftover tasks while the list still exists.
 */
#include <thread>

#include "Common.h"
#include "mordane/engine/Application.h"
#include "mordane/engine/Clock.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/objects/World.h"
#include "mordane/engine/tasks/MainThread.h"
#include "mordane/engine/tasks/Task.h"

using namespace Mordane::Engine;

namespace {

struct Tasks : testing::Test {
  std::vector<std::string> told;
  int listener = AddLogListener([this](LogLevel, std::string_view message) { told.emplace_back(message); });
  Tasks() { World::Clear(); }
  ~Tasks() override {
    World::Clear();
    RemoveLogListener(listener);
  }
  using Texts = std::vector<std::string>;

  // The first line is written before any waiting, so it shows when the task began. 13 is the value
  // that fails, and only after its delay.
  Task<int> Slow(int milliseconds) {
    told.push_back(fmt::format("began {}", milliseconds));
    co_await Delay(milliseconds);
    if (milliseconds == 13) throw std::out_of_range("unlucky");
    co_return milliseconds;
  }
  Task<> Tell(Task<int> task) {
    told.push_back(fmt::format("got {} at {}", co_await task, Clock::UptimeMilliseconds()));
  }
};
using MainThreadQueue = Tasks;

TEST_F(Tasks, StartAtOnceAndHandOnResultsAndErrors) {
  const Task<int> shared = Slow(1000);
  Detach(Tell(shared));
  Detach(Tell(Slow(13)));
  Detach(Tell(shared));
  // FirstOf gives the place of the winner counted from 0. Delay(500) ends before the shared 1000,
  // so the result is 1.
  Detach(Tell(FirstOf(shared, Delay(500))));
  EXPECT_EQ(std::exchange(told, {}), (Texts{"began 1000", "began 13"}));
  // A hundred frames of 10 ms make up exactly the 1000 ms of the longest task.
  for (int frame = 0; frame < 100; ++frame) World::Step(0.01f);
  EXPECT_EQ(told, (Texts{"out_of_range: unlucky", "got 1 at 500", "got 1000 at 1000", "got 1000 at 1000"}));
}

TEST_F(Tasks, EndWithTheWorldAfterTheQuitHandlers) {
  const TaskSource<int> reply;
  const auto held = std::make_shared<int>();
  // The pointer is a parameter because the coroutine keeps its parameters, while captures would go
  // with the temporary lambda. Its count is 2 while the task lives and 1 once the task is gone.
  Detach([](std::shared_ptr<int>, Task<> inner) -> Task<> { co_await inner; }(held, Tell(reply.GetTask())));
  const int quit = Application::onQuit.Add([&] { told.push_back(held.use_count() == 2 ? "quit" : "too late"); });
  MainThread::Post([&] { told.push_back("posted"); });
  World::Clear();
  Application::onQuit.Remove(quit);
  // Comes after the task has ended, so nobody may wake up, and the posted work is dropped too.
  reply.SetResult(1);
  World::Step(1);
  EXPECT_EQ(told, Texts{"quit"});
  EXPECT_EQ(held.use_count(), 1);
}

TEST_F(MainThreadQueue, BringsWorkAndLogLinesOfThreadsToTheNextFrame) {
  std::thread([&] {
    // Work posted by posted work waits for the next frame, so a chain of posts cannot hold up the
    // current one.
    MainThread::Post([&] { MainThread::Post([&] { told.push_back("second frame"); }); });
    LogInformation("from afar");
    MainThread::Post([&] { told.push_back(MainThread::IsCurrent() ? "here" : "there"); });
  }).join();
  EXPECT_EQ(told, Texts{});
  World::Step(0);
  EXPECT_EQ(told, (Texts{"from afar", "here"}));
  World::Step(0);
  EXPECT_EQ(told.back(), "second frame");
}

TEST_F(Tasks, ASetClockGoesOnWithTheFrames) {
  Clock::SetUtc(1'700'000'000'000);  // 22:13:20 UTC
  Clock::SetZone(120);
  World::Step(1.5f);
  EXPECT_EQ(Clock::UtcMilliseconds(), 1'700'000'001'500);
  // 120 minutes east of UTC turns 22:13 into 00:13 of the next day, and 1.5 seconds after :20 it
  // is second 21.
  EXPECT_EQ(Clock::LocalTime().tm_hour, 0);
  EXPECT_EQ(Clock::LocalTime().tm_sec, 21);
}

}  // namespace

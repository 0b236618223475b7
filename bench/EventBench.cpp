#include <benchmark/benchmark.h>

#include <boost/signals2/signal.hpp>
#include <queue>

#include "mordane/fight/battle/FightEventTable.h"
#include "mordane/foundation/MEvent.h"
#include "mordane/foundation/MTimer.h"
#include "mordane/kits/dog/Events.h"

// Raises an event for four handlers, and runs 10,000 timers that restart themselves. Each is compared with a well-known
// yardstick.
namespace {

struct Hit {
  int damage = 0;
};

void RaiseEvent(benchmark::State& state) {
  Mordane::MEvent<Hit&> event;
  int sums[4] = {};
  for (int& sum : sums) event.Register([&sum](Hit& hit) { sum += hit.damage; });
  Hit hit;
  for (auto _ : state) {
    event.Invoke(hit);
    benchmark::DoNotOptimize(sums);
  }
}
BENCHMARK(RaiseEvent);

void RaiseEventOfSignals2(benchmark::State& state) {
  boost::signals2::signal<void(Hit&)> event;
  int sums[4] = {};
  for (int& sum : sums) event.connect([&sum](Hit& hit) { sum += hit.damage; });
  Hit hit;
  for (auto _ : state) {
    event(hit);
    benchmark::DoNotOptimize(sums);
  }
}
BENCHMARK(RaiseEventOfSignals2);

// Like most events of a fight, this one is raised on a fighter to whom nobody listens.
void RaiseUnheardEvent(benchmark::State& state) {
  Mordane::FightEventTable table;
  benchmark::DoNotOptimize(table);
  for (auto _ : state) {
    Mordane::FightEventArgsHeroDogSkillSpecialAttackCorrect args{};
    table.Invoke(args);
    benchmark::DoNotOptimize(args.isOpenUseRage);
  }
}
BENCHMARK(RaiseUnheardEvent);

constexpr int TimerCount = 10'000;

// Returns a random delay of up to 50 seconds, in ticks of 50 ms.
int64_t NextDelay() {
  static uint32_t seed = 1;
  seed = seed * 1664525 + 1013904223;
  return 1 + (seed >> 8) % 1000;
}

struct Wheel {
  int64_t now = 0, runs = 0;
  Mordane::MTimer timer{0};
  void Arm() {
    timer.AddTimer(
        [this] {
          ++runs;
          Arm();
        },
        now + NextDelay(), 0);
  }
  void Step() { timer.Update(++now); }
};

struct Heap {
  struct Timer {
    int64_t expires, order;
    std::function<void()> handler;
    bool operator<(const Timer& other) const {
      return expires != other.expires ? expires > other.expires : order > other.order;
    }
  };
  int64_t now = 0, runs = 0, order = 0;
  std::priority_queue<Timer> timers;
  void Arm() {
    timers.push({now + NextDelay(), ++order, [this] {
                   ++runs;
                   Arm();
                 }});
  }
  void Step() {
    ++now;
    while (timers.top().expires <= now) {
      const auto handler = std::move(const_cast<Timer&>(timers.top()).handler);
      timers.pop();
      handler();
    }
  }
};

// An item is one timer that runs and restarts itself.
template <class Timers>
void RunTimers(benchmark::State& state) {
  Timers timers;
  for (int i = 0; i < TimerCount; ++i) timers.Arm();
  for (auto _ : state) timers.Step();
  state.SetItemsProcessed(timers.runs);
}
BENCHMARK(RunTimers<Wheel>);
BENCHMARK(RunTimers<Heap>);

}  // namespace

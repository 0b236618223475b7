#include "Common.h"
#include "mordane/foundation/MTimer.h"

using Mordane::MTimer;

namespace {

// Each timer appends its letter to the log. A test can give it something else to do in its first run.
struct Timers {
  explicit Timers(int64_t start) : wheel(start) {}
  MTimer wheel;
  std::string log;
  std::map<char, std::function<void()>> first;

  int32_t Add(char name, int64_t expires, int64_t interval = 0) {
    const auto run = [this, name] {
      log += name;
      if (const auto found = first.extract(name)) found.mapped()();
    };
    return wheel.AddTimer(run, expires, interval);
  }
  std::string Update(int64_t tick) {
    log.clear();
    wheel.Update(tick);
    return log;
  }
};

// A battle's timers: the clock stands at 1020 ms and a tick is 50 ms long.
TEST(MTimerTest, RunsEachTickInOrder) {
  Timers timers(20);
  timers.Add('A', 21);
  timers.Add('B', 22);
  timers.Add('C', 22, 1);
  timers.Add('D', 24);
  std::vector<std::string> frames;
  for (const int64_t clock : {1031, 1050, 1100, 1230, 1250, 1270}) frames.push_back(timers.Update(clock / 50));
  EXPECT_EQ(frames, (std::vector<std::string>{"", "A", "BC", "CDC", "C", ""}));
}

TEST(MTimerTest, EachDistanceFiresAtItsTick) {
  // From these starts, the distances lead across the points where the wheel's levels start over.
  for (const int64_t start : {int64_t{255}, (int64_t{1} << 26) - 3}) {
    MTimer wheel(start);
    int fired = 0, expected = 0;
    const int64_t distances[] = {0,     1,      255,     256,     257,     511,           16383,   16384,
                                 16639, 100000, 1048575, 1048576, 1048833, (1 << 26) - 1, 1 << 26, (1 << 26) + 70000};
    for (const int64_t distance : distances) wheel.AddTimer([&fired] { ++fired; }, start + distance, 0);
    for (const int64_t distance : distances) {
      wheel.Update(start + distance - 1);
      ASSERT_EQ(fired, expected) << start << " + " << distance;
      wheel.Update(start + distance);
      ASSERT_EQ(fired, ++expected) << start << " + " << distance;
    }
    EXPECT_TRUE(wheel.IsEmpty());
  }
}

TEST(MTimerTest, APeriodicTimerKeepsItsBeat) {
  MTimer wheel(0);
  int fired = 0;
  const int32_t id = wheel.AddTimer([&fired] { ++fired; }, 10, 3);
  wheel.Update(30);
  EXPECT_EQ(fired, 7);
  int64_t expires = 0, interval = 0;
  EXPECT_TRUE(wheel.GetTimer(id, expires, interval));
  EXPECT_EQ(expires, 31);
  EXPECT_EQ(interval, 3);
  wheel.Update(5);  // an earlier time changes nothing
  wheel.DelTimer(id);
  EXPECT_FALSE(wheel.GetTimer(id, expires, interval));
  EXPECT_EQ(expires, 0);
  EXPECT_TRUE(wheel.IsEmpty());
}

TEST(MTimerTest, HandlersAddAndDeleteTimers) {
  Timers timers(0);
  const int32_t once = timers.Add('A', 5);
  const int32_t other = timers.Add('B', 5);
  const int32_t periodic = timers.Add('P', 5, 5);
  timers.first['A'] = [&] {
    timers.wheel.DelTimer(other);                       // B is due in the same tick
    EXPECT_EQ(timers.Add('C', 6), once + 65536);        // C gets A's slot, which was free before A ran
    timers.wheel.DelTimer(once);                        // A's id is out of date, so C stays
    for (int i = 0; i < 1000; ++i) timers.Add('x', 7);  // the table grows during the call
  };
  timers.first['P'] = [&] { timers.wheel.DelTimer(periodic); };
  EXPECT_EQ(timers.Update(6), "APC");
  EXPECT_EQ(timers.Update(100), std::string(1000, 'x'));
  EXPECT_TRUE(timers.wheel.IsEmpty());
  EXPECT_THROW(timers.wheel.DelTimer(5000), std::out_of_range);
}

TEST(MTimerTest, AfterAnErrorTheRestOfTheTickRunsOnce) {
  Timers timers(0);
  timers.Add('A', 3);
  timers.Add('B', 3, 2);
  timers.Add('C', 4);
  timers.first['A'] = [] { throw std::runtime_error("no"); };
  EXPECT_THROW(timers.Update(9), std::runtime_error);
  EXPECT_EQ(timers.log, "A");
  EXPECT_EQ(timers.Update(5), "BCB");
}

}  // namespace

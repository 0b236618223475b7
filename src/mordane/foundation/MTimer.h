#pragma once
#include "mordane/foundation/SlotTable.h"

namespace Mordane {

// Runs handlers at given ticks of a clock that only moves forward. Adding, deleting and running take the same short
// time however many timers wait. Handlers may add and delete timers, their own too.
class MTimer {
 public:
  using Handler = Engine::Callable<void()>;

  explicit MTimer(int64_t startTick) : time(startTick) {}

  // Calls the handler at the tick `expires`, which must be in the future, and then every `interval` ticks if that is 1
  // or more. Timers that are added at the same time for the same tick run in that order. Returns an id, never 0.
  int32_t AddTimer(Handler handler, int64_t expires, int64_t interval);

  // Ignores 0 and the id of a timer that has ended; a timer that runs once has ended when its handler is called.
  void DelTimer(int32_t id);

  // Gets the next tick and the interval of a timer. If it has ended, returns false and sets both to 0.
  bool GetTimer(int32_t id, int64_t& expires, int64_t& interval);

  // Runs all ticks up to and including `nowTime`, one by one. If a handler throws, the error leaves the call; the
  // remaining timers of that tick run first in the next call.
  void Update(int64_t nowTime);

  bool IsEmpty() const;

 private:
  struct Node {
    Handler handler;
    int64_t expires = 0;
    int64_t interval = 0;
    int32_t id = 0;
  };

  // The wheel: 256 lists for the next 256 ticks, then four levels of 64 lists, each 64 times as coarse as the one
  // before. A list of a higher level is spread over the lower ones when the clock reaches its first tick.
  static constexpr int TimerWheelRootBits = 8, TimerWheelNextBits = 6;
  static constexpr int TimerWheelRootBase = 1 << TimerWheelRootBits, TimerWheelNextBase = 1 << TimerWheelNextBits;
  static constexpr int HigherLevels = 4;
  static constexpr int Work =
      TimerWheelRootBase + HigherLevels * TimerWheelNextBase;  // timers that are being run or spread
  using Table = SlotTable<Node, Work + 1>;

  static Table::Place HigherList(int level, int64_t tick);
  void InsertToWheel(Table::Place slot);
  void Cascade(Table::Place list);
  void Release(Table::Place slot);
  void RunWork();

  int64_t time;  // the next tick to run
  Table table;
};

}  // namespace Mordane

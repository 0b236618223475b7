#include "mordane/foundation/MTimer.h"

namespace Mordane {

int32_t MTimer::AddTimer(Handler handler, int64_t expires, int64_t interval) {
  const Table::Place slot = table.Take();
  Node& node = table[slot];
  node.handler = handler;
  node.expires = expires;
  node.interval = interval;
  InsertToWheel(slot);
  return node.id;
}

void MTimer::DelTimer(int32_t id) {
  if (const Table::Place slot = table.Find(id)) Release(slot);
}

bool MTimer::GetTimer(int32_t id, int64_t& expires, int64_t& interval) {
  const Table::Place slot = table.Find(id);
  expires = slot ? table[slot].expires : 0;
  interval = slot ? table[slot].interval : 0;
  return slot != 0;
}

void MTimer::Update(int64_t nowTime) {
  RunWork();
  while (time <= nowTime) {
    const auto root = static_cast<Table::Place>(time & (TimerWheelRootBase - 1));
    // When a level starts over, the next list of the level above is spread over it.
    bool wraps = root == 0;
    for (int level = 0; wraps && level < HigherLevels; ++level) {
      const Table::Place list = HigherList(level, time);
      Cascade(list);
      wraps = list == HigherList(level, 0);
    }
    ++time;
    table.MoveAll(root, Work);
    RunWork();
  }
}

bool MTimer::IsEmpty() const {
  for (Table::Place list = 0; list < Work; ++list)
    if (!table.IsEmpty(list)) return false;
  return true;
}

MTimer::Table::Place MTimer::HigherList(int level, int64_t tick) {
  const int64_t index = tick >> (TimerWheelRootBits + level * TimerWheelNextBits) & (TimerWheelNextBase - 1);
  return TimerWheelRootBase + level * TimerWheelNextBase + static_cast<Table::Place>(index);
}

void MTimer::InsertToWheel(Table::Place slot) {
  const int64_t expires = table[slot].expires, distance = expires - time;
  if (distance < TimerWheelRootBase)
    return table.MoveToEnd(slot, static_cast<Table::Place>(expires & (TimerWheelRootBase - 1)));
  int level = 0;
  while (level < HigherLevels - 1 && distance >> (TimerWheelRootBits + (level + 1) * TimerWheelNextBits)) ++level;
  table.MoveToEnd(slot, HigherList(level, expires));
}

void MTimer::Cascade(Table::Place list) {
  table.MoveAll(list, Work);
  while (!table.IsEmpty(Work)) InsertToWheel(table.Next(Work));
}

void MTimer::Release(Table::Place slot) {
  table.Retire(slot);
  table.MoveToEnd(slot, Table::FreeList);
}

void MTimer::RunWork() {
  while (!table.IsEmpty(Work)) {
    const Table::Place slot = table.Next(Work);
    if (const Table::Place next = table.Next(slot); next != Work) table[next].handler.Prefetch();
    Node& node = table[slot];
    Handler handler = node.handler;  // a copy: the slot may be reused or moved during the call
    if (node.interval >= 1) {
      node.expires += node.interval;
      InsertToWheel(slot);
    } else {
      Release(slot);
    }
    handler();
  }
}

}  // namespace Mordane

#pragma once
#include "mordane/foundation/SlotTable.h"

namespace Mordane {

// Several lists of handlers, numbered from 0, in one table with common ids. The handlers of a list are called in the
// order of their registration. A handler may register and unregister any handler while it runs, including itself. An
// unregistered one is not called any more; a new one is called in the same pass.
template <int Lists, class... Args>
class MEvents {
 public:
  using Handler = Engine::Callable<void(Args...)>;

  // Returns the id for Unregister, never 0.
  int32_t Register(int list, Handler handler) {
    const Place slot = table.Take();
    table[slot].handler = handler;
    table.MoveToEnd(slot, list);
    return table[slot].id;
  }

  // Ignores 0 and the id of a handler that was unregistered.
  void Unregister(int32_t id) {
    if (const Place slot = table.Find(id)) Release(slot);
  }

  void UnregisterAll() {
    for (Place list = 0; list < Lists; ++list)
      for (Place slot = table.Next(list); slot != list;) {
        const Place next = table.Next(slot);
        if (table[slot].handler) Release(slot);
        slot = next;
      }
  }

  // Makes all running calls of Invoke end after their current handler.
  void EndPasses() {
    for (Pass* pass = running; pass; pass = pass->outer) pass->isOver = true;
  }

  // A running handler counts until it returns, even if it was unregistered.
  bool IsEmpty(int list) const { return table.IsEmpty(list); }
  void Prefetch() const { table.Prefetch(); }

  // If a handler throws, the error leaves the call, and the handlers after it are not called.
  void Invoke(int list, Args... args) {
    Pass pass(*this);
    for (Place slot = table.Next(list); slot != list && !pass.isOver;) {
      Handler handler = table[slot].handler;  // a copy: the slot may move during the call
      if (handler) {
        pass.slot = slot;
        handler(args...);
      }
      const Place next = table.Next(slot);
      if (!table[slot].handler) pass.LeaveSlot();
      slot = next;
    }
  }

 private:
  struct Node {
    Handler handler;
    int32_t id = 0;
  };
  using Table = SlotTable<Node, Lists>;
  using Place = typename Table::Place;
  static constexpr Place NoSlot = 0;

  // A running call of Invoke. The slot of the current handler stays in its list until the handler returns or throws, so
  // that the call finds the next one.
  struct Pass {
    explicit Pass(MEvents& events) : events(events), outer(std::exchange(events.running, this)) {}
    ~Pass() {
      LeaveSlot();
      events.running = outer;
    }
    void LeaveSlot() {
      const Place left = std::exchange(slot, NoSlot);
      if (left != NoSlot && !events.table[left].handler) events.Free(left);
    }
    MEvents& events;
    Pass* outer;
    Place slot = NoSlot;
    bool isOver = false;
  };

  void Release(Place slot) {
    table.Retire(slot);
    Free(slot);
  }
  void Free(Place slot) {
    for (const Pass* pass = running; pass; pass = pass->outer)
      if (pass->slot == slot) return;  // that pass frees the slot
    table.MoveToEnd(slot, Table::FreeList);
  }

  Pass* running = nullptr;  // the innermost call
  Table table;
};

// A single list of handlers.
template <class... Args>
class MEvent : MEvents<1, Args...> {
  using List = MEvents<1, Args...>;

 public:
  using typename List::Handler, List::Unregister, List::UnregisterAll;
  int32_t Register(Handler handler) { return List::Register(0, handler); }
  bool IsEmpty() const { return List::IsEmpty(0); }
  void Invoke(Args... args) { List::Invoke(0, args...); }
};

}  // namespace Mordane

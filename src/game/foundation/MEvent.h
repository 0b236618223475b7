#pragma once
#include "foundation/SlotTable.h"

namespace Mordane {

// Lists of handlers, numbered from 0, which share their memory and their ids. Those of a list are called in the order
// of their registration. A handler may register and unregister any handler while it runs, itself too: one that is gone
// is not called any more, a new one is called in the same pass.
template <int Lists, class... Args>
class MEvents {
 public:
  using Handler = engine::Callable<void(Args...)>;

  // Returns the id to unregister with, never 0.
  int32_t Register(int list, Handler handler) {
    const Place slot = slots.Take();
    slots[slot].handler = handler;
    slots.MoveToEnd(slot, list);
    return slots[slot].id;
  }

  // Ignores 0 and the id of a handler that is gone.
  void Unregister(int32_t id) {
    if (const Place slot = slots.Find(id)) Release(slot);
  }

  void UnregisterAll() {
    for (Place list = 0; list < Lists; ++list)
      for (Place slot = slots.Next(list); slot != list;) {
        const Place next = slots.Next(slot);
        if (slots[slot].handler) Release(slot);
        slot = next;
      }
  }

  // The calls of Invoke that are under way end with their present handlers.
  void EndPasses() {
    for (Pass* pass = running; pass; pass = pass->outer) pass->isOver = true;
  }

  // A handler that is running counts until it returns, even when it was unregistered.
  bool IsEmpty(int list) const { return slots.IsEmpty(list); }
  void Prefetch() const { slots.Prefetch(); }

  // An error of a handler leaves the call; the handlers after it are not called.
  void Invoke(int list, Args... args) {
    Pass pass(*this);
    for (Place slot = slots.Next(list); slot != list && !pass.isOver;) {
      Handler handler = slots[slot].handler;  // a copy: the slot may move during the call
      if (handler) {
        pass.slot = slot;
        handler(args...);
      }
      const Place next = slots.Next(slot);
      if (!slots[slot].handler) pass.LeaveSlot();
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

  // One call of Invoke. The slot whose handler it runs stays in the list until the handler returns or throws, so that
  // the call finds its way on.
  struct Pass {
    explicit Pass(MEvents& events) : events(events), outer(std::exchange(events.running, this)) {}
    ~Pass() {
      LeaveSlot();
      events.running = outer;
    }
    void LeaveSlot() {
      const Place left = std::exchange(slot, NoSlot);
      if (left != NoSlot && !events.slots[left].handler) events.Free(left);
    }
    MEvents& events;
    Pass* outer;
    Place slot = NoSlot;
    bool isOver = false;
  };

  void Release(Place slot) {
    slots.Retire(slot);
    Free(slot);
  }
  void Free(Place slot) {
    for (const Pass* pass = running; pass; pass = pass->outer)
      if (pass->slot == slot) return;  // it frees the slot itself
    slots.MoveToEnd(slot, Table::Free);
  }

  Pass* running = nullptr;  // the innermost call
  Table slots;
};

// One such list.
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

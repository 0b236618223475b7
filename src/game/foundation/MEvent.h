#pragma once
#include "foundation/SlotTable.h"

namespace Mordane {

// A list of handlers that are called in the order of their registration. A handler may register and unregister any
// handler while it runs, itself too: one that is gone is not called any more, a new one is called in the same pass.
template <class... Args>
class MEvent {
 public:
  using Handler = engine::Callable<void(Args...)>;

  // Returns the id to unregister with, never 0.
  int32_t Register(Handler handler) {
    const Place slot = slots.Take();
    slots[slot].handler = handler;
    slots[slot].refCount = 1;
    slots.MoveToEnd(slot, Live);
    return slots[slot].id;
  }

  // Ignores 0 and the id of a handler that is gone.
  void Unregister(int32_t id) {
    if (const Place slot = slots.Find(id)) Release(slot);
  }

  void UnregisterAll() {
    for (Place slot = slots.Next(Live); slot != Live;) {
      const Place next = slots.Next(slot);
      if (slots[slot].handler) Release(slot);
      slot = next;
    }
  }

  // A handler that is running counts until it returns, even when it was unregistered.
  bool IsEmpty() const { return slots.IsEmpty(Live); }

  // An error of a handler leaves the call; the handlers after it are not called.
  void Invoke(Args... args) {
    for (Place slot = slots.Next(Live); slot != Live;) {
      if (!slots[slot].handler) {
        slot = slots.Next(slot);
        continue;
      }
      const Pin pin{*this, slot};
      Handler handler = slots[slot].handler;  // a copy: the slot may be used anew, or move, during the call
      handler(args...);
      slot = slots.Next(slot);
    }
  }

 private:
  struct Node {
    Handler handler;
    int32_t id = 0;
    int32_t refCount = 0;  // 1 for the registration, 1 for each call that runs
  };
  using Table = SlotTable<Node, 1>;
  using Place = typename Table::Place;
  static constexpr Place Live = 0;

  // Keeps a slot in the list while its handler runs, so that the pass finds its way on.
  struct Pin {
    MEvent& event;
    Place slot;
    Pin(MEvent& event, Place slot) : event(event), slot(slot) { ++event.slots[slot].refCount; }
    ~Pin() { event.Drop(slot); }
  };

  void Release(Place slot) {
    slots.Retire(slot);
    Drop(slot);
  }
  void Drop(Place slot) {
    if (--slots[slot].refCount <= 0) slots.MoveToEnd(slot, Table::Free);
  }

  Table slots;
};

}  // namespace Mordane

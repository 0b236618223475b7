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
    Pass pass(*this);
    for (Place slot = slots.Next(Live); slot != Live;) {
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
  using Table = SlotTable<Node, 1>;
  using Place = typename Table::Place;
  static constexpr Place Live = 0;

  // One call of Invoke. The slot whose handler it runs stays in the list until the handler returns or throws, so that
  // the call finds its way on.
  struct Pass {
    explicit Pass(MEvent& event) : event(event), outer(std::exchange(event.running, this)) {}
    ~Pass() {
      LeaveSlot();
      event.running = outer;
    }
    void LeaveSlot() {
      const Place left = std::exchange(slot, Live);
      if (left != Live && !event.slots[left].handler) event.Free(left);
    }
    MEvent& event;
    Pass* outer;
    Place slot = Live;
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

}  // namespace Mordane

#pragma once
#include <cstdint>
#include <stdexcept>
#include <vector>

#include "engine/Callable.h"
#include "engine/Memory.h"

namespace Mordane {

// What handler lists and timers share: slots for callables, each found by an id and linked into one of its lists.
// A released slot changes its id, so an old id never reaches the next user of the slot. All links are indices: the
// table may grow while one of its callables runs. Node has a Callable `handler`, empty while it is released, and an
// `id`.
template <class Node, int Lists>
class SlotTable {
 public:
  static constexpr int32_t IDBase = 65536;  // one generation
  static constexpr int32_t IDMask = IDBase - 1;

  // A slot, or the head of one of the lists 0 to Lists: each list is a circle through its head.
  using Place = int32_t;
  static constexpr Place Free = Lists;  // released slots, oldest first

  SlotTable() {
    for (Place head = 0; head <= Free; ++head) heads[head] = {head, head};
  }

  Node& operator[](Place slot) { return slots[slot - FirstSlot]; }
  Place Next(Place place) const { return (place < FirstSlot ? heads[place] : slots[place - FirstSlot].link).next; }
  bool IsEmpty(Place list) const { return heads[list].next == list; }
  void Prefetch() const { engine::Prefetch(slots.data(), 4 * engine::CacheLine); }  // the first slots

  // The slot released longest ago, or a new one; it belongs into a list then.
  Place Take() {
    if (!IsEmpty(Free)) return Next(Free);
    const Place slot = FirstSlot + static_cast<Place>(slots.size());
    if (slot - Free > IDMask) throw std::length_error("more than 65535 handlers in one table");
    Linked& made = slots.emplace_back();
    made.id = slot - Free;
    made.link = {slot, slot};
    return slot;
  }

  // The slot that still has this id, or 0. An id that was never given out throws.
  Place Find(int32_t id) const {
    if (id == 0) return 0;
    const Place slot = (id & IDMask) + Free;
    if (slot == Free) throw std::out_of_range("not the id of a handler");
    const Node& node = slots.at(static_cast<size_t>(slot - FirstSlot));
    return node.id == id && node.handler ? slot : 0;
  }

  // Ends the id and drops the callable; the slot stays in its list.
  void Retire(Place slot) {
    (*this)[slot].id += IDBase;
    (*this)[slot].handler = nullptr;
  }

  void MoveToEnd(Place slot, Place list) {
    Link& moved = LinkOf(slot);
    LinkOf(moved.prev).next = moved.next;
    LinkOf(moved.next).prev = moved.prev;
    moved = {heads[list].prev, list};
    LinkOf(moved.prev).next = heads[list].prev = slot;
  }

  // Moves all slots of a list into an empty one.
  void MoveAll(Place from, Place to) {
    if (IsEmpty(from)) return;
    heads[to] = std::exchange(heads[from], {from, from});
    LinkOf(heads[to].next).prev = LinkOf(heads[to].prev).next = to;
  }

 private:
  static constexpr Place FirstSlot = Free + 1;
  struct Link {
    Place prev = 0, next = 0;
  };
  struct Linked : Node {
    Link link;
  };
  Link& LinkOf(Place place) { return place < FirstSlot ? heads[place] : slots[place - FirstSlot].link; }

  std::vector<Linked> slots;
  Link heads[FirstSlot];  // here, so that an empty list is known without a second trip to memory
};

}  // namespace Mordane

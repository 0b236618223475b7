#pragma once
#include <cstdint>
#include <stdexcept>
#include <vector>

#include "mordane/engine/Callable.h"
#include "mordane/engine/Memory.h"

namespace Mordane {

// The table behind handler lists and timers: slots for callables, each with an id and linked into one of several lists.
// A released slot changes its id, so an old id never reaches the next user of the slot. Links are indices, since the
// table may grow while one of its callables runs. Node needs an `id` and a Callable `handler`, which is empty in a
// released slot.
template <class Node, int Lists>
class SlotTable {
 public:
  static constexpr int32_t IDBase = 65536;  // added to the id at each release
  static constexpr int32_t IDMask = IDBase - 1;

  // A slot, or the head of one of the lists 0 to Lists: each list is a circle through its head.
  using Place = int32_t;
  static constexpr Place FreeList = Lists;  // released slots, oldest first

  SlotTable() {
    for (Place head = 0; head <= FreeList; ++head) heads[head] = {head, head};
  }

  Node& operator[](Place slot) { return nodes[slot - FirstSlot]; }
  Place Next(Place place) const { return (place < FirstSlot ? heads[place] : nodes[place - FirstSlot].link).next; }
  bool IsEmpty(Place list) const { return heads[list].next == list; }
  void Prefetch() const { Engine::Prefetch(nodes.data(), 4 * Engine::CacheLine); }  // the first slots

  // Returns the slot that was released longest ago, or a new one. The caller must put it into a list.
  Place Take() {
    if (!IsEmpty(FreeList)) return Next(FreeList);
    const Place slot = FirstSlot + static_cast<Place>(nodes.size());
    if (slot - FreeList > IDMask) throw std::length_error("more than 65535 handlers in one table");
    Linked& made = nodes.emplace_back();
    made.id = slot - FreeList;
    made.link = {slot, slot};
    return slot;
  }

  // Returns the slot that still has this id, or 0. Throws for an id that was never given out.
  Place Find(int32_t id) const {
    if (id == 0) return 0;
    const Place slot = (id & IDMask) + FreeList;
    if (slot == FreeList) throw std::out_of_range("not the id of a handler");
    const Node& node = nodes.at(static_cast<size_t>(slot - FirstSlot));
    return node.id == id && node.handler ? slot : 0;
  }

  // Makes the id invalid and drops the callable; the slot stays in its list.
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
  static constexpr Place FirstSlot = FreeList + 1;
  struct Link {
    Place prev = 0, next = 0;
  };
  struct Linked : Node {
    Link link;
  };
  Link& LinkOf(Place place) { return place < FirstSlot ? heads[place] : nodes[place - FirstSlot].link; }

  std::vector<Linked> nodes;
  Link heads[FirstSlot];  // not on the heap, so that an empty list is known without a second trip to memory
};

}  // namespace Mordane

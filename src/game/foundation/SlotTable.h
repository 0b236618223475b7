#pragma once
#include <cstdint>
#include <stdexcept>
#include <vector>

#include "engine/Callable.h"

namespace Mordane {

// What handler lists and timers share: slots for callables, each found by an id and linked into one of a few lists.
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

  SlotTable() : places(Lists + 1) {
    for (Place head = 0; head <= Free; ++head) places[head].prev = places[head].next = head;
  }

  Node& operator[](Place slot) { return places[slot]; }
  Place Next(Place place) const { return places[place].next; }
  bool IsEmpty(Place list) const { return Next(list) == list; }

  // The slot released longest ago, or a new one; it belongs into a list then.
  Place Take() {
    if (!IsEmpty(Free)) return Next(Free);
    const Place slot = static_cast<Place>(places.size());
    if (slot - Free > IDMask) throw std::length_error("more than 65535 handlers in one list");
    Linked& made = places.emplace_back();
    made.id = slot - Free;
    made.prev = made.next = slot;
    return slot;
  }

  // The slot that still has this id, or 0. An id that was never given out throws.
  Place Find(int32_t id) const {
    if (id == 0) return 0;
    const Place slot = (id & IDMask) + Free;
    if (slot == Free) throw std::out_of_range("not the id of a handler");
    const Node& node = places.at(static_cast<size_t>(slot));
    return node.id == id && node.handler ? slot : 0;
  }

  // Ends the id and drops the callable; the slot stays in its list.
  void Retire(Place slot) {
    places[slot].id += IDBase;
    places[slot].handler = nullptr;
  }

  void MoveToEnd(Place slot, Place list) {
    Linked& moved = places[slot];
    places[moved.prev].next = moved.next;
    places[moved.next].prev = moved.prev;
    moved.prev = places[list].prev;
    moved.next = list;
    places[moved.prev].next = places[list].prev = slot;
  }

  // Moves all slots of a list into an empty one.
  void MoveAll(Place from, Place to) {
    if (IsEmpty(from)) return;
    Linked &source = places[from], &target = places[to];
    places[source.next].prev = places[source.prev].next = to;
    target.prev = std::exchange(source.prev, from);
    target.next = std::exchange(source.next, from);
  }

 private:
  struct Linked : Node {
    Place prev = 0, next = 0;
  };
  std::vector<Linked> places;  // the heads, then the slots
};

}  // namespace Mordane

#pragma once
#include <cstdint>
#include <stdexcept>
#include <vector>

#include "engine/Callable.h"

namespace Mordane {

// What handler lists and timers share: slots for callables, each found by an id and linked into one of a few lists.
// A released slot changes its id, so an old id never reaches the next user of the slot. All links are indices: the
// table may grow while one of its callables runs. Node has an int32_t `id` and a Callable `handler`, empty while it is
// released.
template <class Node, int Lists>
class SlotTable {
 public:
  static constexpr int32_t IDBase = 65536;  // one generation
  static constexpr int32_t IDMask = IDBase - 1;

  // A place is a slot, or the head of one of the lists 0 to Lists: each list is a circle through its head.
  using Place = int32_t;
  static constexpr Place Free = Lists;  // released slots, oldest first

  SlotTable() {
    for (Place head = 0; head <= Free; ++head) links.push_back({head, head});
  }

  Node& operator[](Place slot) { return nodes[slot - FirstSlot]; }
  Place Next(Place place) const { return links[place].next; }
  bool IsEmpty(Place list) const { return Next(list) == list; }

  // The slot released longest ago, or a new one; it belongs into a list then.
  Place Take() {
    if (!IsEmpty(Free)) return Next(Free);
    if (nodes.size() == IDMask) throw std::length_error("more than 65535 handlers in one list");
    const Place slot = static_cast<Place>(links.size());
    nodes.emplace_back().id = slot - FirstSlot + 1;
    links.push_back({slot, slot});
    return slot;
  }

  // The slot that still has this id, or 0. An id that was never given out throws.
  Place Find(int32_t id) const {
    if (id == 0) return 0;
    const int32_t index = (id & IDMask) - 1;
    const Node& node = nodes.at(static_cast<size_t>(index));
    return node.id == id && node.handler ? index + FirstSlot : 0;
  }

  // Ends the id and drops the callable; the slot stays in its list.
  void Retire(Place slot) {
    Node& node = (*this)[slot];
    node.id += IDBase;
    node.handler = nullptr;
  }

  void MoveToEnd(Place slot, Place list) {
    const Link from = links[slot];
    links[from.prev].next = from.next;
    links[from.next].prev = from.prev;
    const Place last = links[list].prev;
    links[slot] = {last, list};
    links[last].next = links[list].prev = slot;
  }

  // Moves all slots of a list into an empty one.
  void MoveAll(Place from, Place to) {
    if (IsEmpty(from)) return;
    links[to] = links[from];
    links[links[to].prev].next = links[links[to].next].prev = to;
    links[from] = {from, from};
  }

 private:
  static constexpr Place FirstSlot = Lists + 1;
  struct Link {
    Place prev, next;
  };
  std::vector<Link> links;
  std::vector<Node> nodes;
};

}  // namespace Mordane

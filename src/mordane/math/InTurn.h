#pragma once
#include <cstddef>
#include <type_traits>

namespace Mordane {

// Returns entry `turn` of a list, starting over at its end; zero if the list is empty.
template <class Entries>
auto InTurn(const Entries& entries, size_t turn) {
  return entries.empty() ? std::decay_t<decltype(entries[0])>() : entries[turn % entries.size()];
}

}  // namespace Mordane

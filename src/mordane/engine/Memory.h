#pragma once
#include <cstddef>
#include <cstdint>

namespace Mordane::Engine {

// Called when the program starts: reserves memory for the first frames, and keeps memory that is freed later. A frame
// that needs fresh memory from the system takes ten times as long.
void ReserveMemory();

constexpr size_t CacheLine = 64;

// A large fight does not fit into the cache. These functions start to fetch what will be read soon, so that the waits
// for several objects overlap. They do nothing else, and any address is allowed.
inline void Prefetch(const void* from, size_t size) {
  const auto address = reinterpret_cast<uintptr_t>(from);  // a number, since the pointer may be invalid
  for (size_t at = 0; at < size; at += CacheLine) __builtin_prefetch(reinterpret_cast<const void*>(address + at));
}
template <class T>
void Prefetch(const T& object) {
  Prefetch(&object, sizeof object);
}

}  // namespace Mordane::Engine

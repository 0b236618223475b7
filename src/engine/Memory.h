#pragma once
#include <cstddef>
#include <cstdint>

namespace engine {

// For the start of the program: takes memory for the first frames, and keeps what is freed later. A frame that takes
// fresh memory from the system lasts ten times as long.
void ReserveMemory();

constexpr size_t CacheLine = 64;

// A large fight does not fit into the cache. These start to fetch what is read soon, so that the waits for several
// objects overlap. They change nothing, and any address will do.
inline void Prefetch(const void* from, size_t size) {
  const auto address = reinterpret_cast<uintptr_t>(from);  // a number, as it may point to nothing
  for (size_t at = 0; at < size; at += CacheLine) __builtin_prefetch(reinterpret_cast<const void*>(address + at));
}
template <class T>
void Prefetch(const T& object) {
  Prefetch(&object, sizeof object);
}

}  // namespace engine

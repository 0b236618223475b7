#pragma once
#include <cstddef>

namespace engine {

// For the start of the program: takes memory for the first frames, and keeps what is freed later. A frame that takes
// fresh memory from the system lasts ten times as long.
void ReserveMemory();

constexpr size_t CacheLine = 64;

// A large fight does not fit into the cache. These start to fetch what is read soon, so that the waits for several
// objects overlap. They change nothing, and any address will do.
inline void Prefetch(const void* from, size_t size) {
  for (size_t at = 0; at < size; at += CacheLine) __builtin_prefetch(static_cast<const char*>(from) + at);
}
template <class T>
void Prefetch(const T& object) {
  Prefetch(&object, sizeof object);
}

}  // namespace engine

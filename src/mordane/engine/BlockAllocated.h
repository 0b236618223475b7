#pragma once
#include <cstddef>
#include <new>
#include <type_traits>
#include <utility>

#include "mordane/engine/Memory.h"

namespace Mordane::Engine {

// Base of a final class whose objects are walked by the thousand. They lie side by side, each at the start of a cache
// line, and a new object takes the place of a deleted one. For the main thread only.
template <class T>
class BlockAllocated {
#if !__has_feature(address_sanitizer)  // the sanitizer must see each object come and go
 public:
  static void* operator new(size_t) {
    static_assert(std::is_final_v<T>);
    if (!gaps) AddBlock();
    void* const place = std::exchange(gaps, gaps->next);
    Prefetch(gaps, sizeof(T));
    return place;
  }
  static void operator delete(void* place) { gaps = new (place) Gap{gaps}; }

 private:
  struct Gap {
    Gap* next;
  };
  static void AddBlock() {
    struct alignas(CacheLine) Place {
      std::byte room[sizeof(T)];
    };
    constexpr int count = 256;
    Place* const block = new Place[count];  // never freed
    for (int i = count; i-- > 0;) operator delete(&block[i]);
  }
  static inline Gap* gaps = nullptr;
#endif
};

}  // namespace Mordane::Engine

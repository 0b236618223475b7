#include "mordane/engine/Memory.h"

#include <malloc.h>
#include <sys/mman.h>

#include <cstdint>
#include <cstdlib>

namespace Mordane::Engine {

void ReserveMemory() {
  constexpr size_t size = 16 << 20, page = 4096;
  mallopt(M_MMAP_THRESHOLD, 2 * size);  // large blocks come from the heap too
  mallopt(M_TRIM_THRESHOLD, 1 << 30);   // and the heap never shrinks
  // A large fight reads all over its memory, which huge pages make cheaper. They cost nothing until they are used.
  char* blocks[8];
  for (char*& block : blocks) {
    block = static_cast<char*>(std::malloc(size));
    if (block) madvise(block - reinterpret_cast<uintptr_t>(block) % page, size + page, MADV_HUGEPAGE);
  }
  for (size_t at = 0; blocks[0] && at < size; at += page)
    static_cast<volatile char*>(blocks[0])[at] = 0;  // touches each page, so that the system provides it now
  for (char* block : blocks) std::free(block);
}

}  // namespace Mordane::Engine

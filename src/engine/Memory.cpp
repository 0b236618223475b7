#include "engine/Memory.h"

#include <malloc.h>
#include <sys/mman.h>

#include <cstdint>
#include <cstdlib>

namespace engine {

void ReserveMemory() {
  constexpr size_t size = 16 << 20, page = 4096;
  mallopt(M_MMAP_THRESHOLD, 2 * size);  // large blocks come from the heap, too,
  mallopt(M_TRIM_THRESHOLD, 1 << 30);   // which never shrinks
  auto* const block = static_cast<char*>(std::malloc(size));
  if (!block) return;
  char* const firstPage = block + page - reinterpret_cast<uintptr_t>(block) % page;
  madvise(firstPage, size - page, MADV_HUGEPAGE);
  for (size_t at = 0; at < size - page; at += page) static_cast<volatile char*>(firstPage)[at] = 0;  // now it is ours
  std::free(block);
}

}  // namespace engine

#include "engine/Ref.h"

#include <vector>

namespace engine {

// Never destroyed: static Refs drop their objects after main.
[[clang::no_destroy]] static constinit std::vector<const Counted*> bin;

void Counted::PutIntoBin() const {
  if (!std::exchange(inBin, true)) bin.push_back(this);
}

void Counted::EmptyBin() {
  // Freeing an object may drop the last hold on others, which then join the list.
  for (size_t i = 0; i < bin.size(); ++i) {
    const Counted* object = bin[i];
    if (object->holders == 0)
      delete object;  // still in the bin: a Ref that its destructor makes does not bring it back
    else
      object->inBin = false;
  }
  bin.clear();
}

}  // namespace engine

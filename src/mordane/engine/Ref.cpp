#include "mordane/engine/Ref.h"

#include <stdexcept>
#include <vector>

namespace Mordane::Engine {

void ThrowEmptyRef() { throw std::runtime_error("an object that is needed here is missing or was destroyed"); }

// Never destroyed, since static Refs drop their objects after main.
[[clang::no_destroy]] static constinit std::vector<const Counted*> bin;

void Counted::PutIntoBin() const {
  if (!std::exchange(inBin, true)) bin.push_back(this);
}

void Counted::EmptyBin() {
  // Freeing an object may drop the last hold on others, which are then added to the list.
  for (size_t i = 0; i < bin.size(); ++i) {
    const Counted* object = bin[i];
    if (object->holders == 0)
      delete object;  // inBin stays true, so that a Ref in its destructor does not add it again
    else
      object->inBin = false;
  }
  bin.clear();
}

}  // namespace Mordane::Engine

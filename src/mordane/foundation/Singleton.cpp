#include "mordane/foundation/Singleton.h"

namespace Mordane::Corvane {

static std::vector<void (*)()> resets;

void OnResetSingletons(void (*reset)()) { resets.push_back(reset); }

void ResetSingletons() {
  while (!resets.empty()) {
    const auto reset = resets.back();
    resets.pop_back();
    reset();
  }
}

}  // namespace Mordane::Corvane

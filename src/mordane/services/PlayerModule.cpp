/*
 * Keeps a list of the player modules and resets them together when the player is forgotten.
 */
#include "mordane/services/PlayerModule.h"

#include "mordane/foundation/Singleton.h"

namespace Mordane {

static auto& Modules() { return Corvane::KeptState<std::vector<Ref<PlayerModule>>>(); }

PlayerModule::PlayerModule() { Modules().push_back(this); }

void PlayerModule::ResetAll() {
  ++playersForgotten;
  // Goes through a copy, since a ResetData that creates a module would add to the list during the
  // loop.
  for (const Ref<PlayerModule>& module : std::vector(Modules())) module->ResetData();
}

}  // namespace Mordane

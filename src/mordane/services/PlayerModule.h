#pragma once
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Base of the modules that keep data of the logged-in player. Create them with New. They live as long as the game, so
// that a logout also resets those that scripts have created.
class PlayerModule : public Counted {
 public:
  // An operation creates one at its start, and checks it after each wait and each callback, so that nothing of one
  // player reaches the next.
  class Session {
   public:
    Session() = default;  // for operations that belong to no module: ends with ResetAll
    explicit Session(const PlayerModule& owner) : module(&owner), number(owner.sessionsEnded) {}
    bool HasEnded() const { return number != (module ? module->sessionsEnded : playersForgotten); }

   private:
    Ref<const PlayerModule> module;
    int number = playersForgotten;
  };

  // Forgets the player. Operations that still run have no further effect.
  virtual void ResetData() = 0;
  static void ResetAll();

 protected:
  PlayerModule();
  void EndSession() { ++sessionsEnded; }

 private:
  int sessionsEnded = 0;
  static inline int playersForgotten = 0;
};

}  // namespace Mordane

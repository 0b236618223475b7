#pragma once
#include "Mordane.h"

namespace Mordane {

// Base of the modules that hold something of the player who is logged in. Each is made with New and lives as long as
// the game, so that a logout also reaches those that scripts have made for themselves.
class PlayerModule : public Counted {
 public:
  // Forgets the player; what still runs for them has no further effect.
  virtual void ResetData() = 0;
  static void ResetAll();

 protected:
  PlayerModule();

  // An operation takes one at its start, and looks at it after each wait and each callback.
  class Session {
   public:
    explicit Session(const PlayerModule& owner) : module(&owner), number(owner.sessionsEnded) {}
    bool HasEnded() const { return number != module->sessionsEnded; }

   private:
    Ref<const PlayerModule> module;
    int number;
  };
  void EndSession() { ++sessionsEnded; }

 private:
  int sessionsEnded = 0;
};

}  // namespace Mordane

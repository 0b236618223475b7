#pragma once
#include "Mordane.h"

namespace Mordane {

// Base of the modules that keep data of the logged-in player. Create them with New. They live as long as the game, so
// that a logout also resets those that scripts have created.
class PlayerModule : public Counted {
 public:
  // Forgets the player. Operations that still run have no further effect.
  virtual void ResetData() = 0;
  static void ResetAll();

 protected:
  PlayerModule();

  // An operation creates one at its start, and checks it after each wait and each callback.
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

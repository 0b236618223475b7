#pragma once
#include "mordane/fight/records/BuffData.h"

namespace Mordane {

// The pause of a hero whose stock is spent or whose gauge is full. All its attacks are banned, and the scripts show the
// time that is left. It lives in the State of its buff. What the buff holds with this object as owner is let go at its
// end.
class AttackPause {
 public:
  // Calls `onDone` when the time is up. The bans are still on then, and `onDone` must call Stop. Returns false if the
  // pause has already been stopped, by the end of an attack that the bans cut off.
  bool Start(BuffData& buff, int totalTime, Callable<void()> onDone);
  void Stop(BuffData& buff);  // may be called at any time, even if it doesn't run
  bool IsRunning() const { return isRunning; }

 private:
  void Update(BuffData& buff, int totalTime);

  bool isRunning = false;
  int usedTime = 0;
  Callable<void()> onDone;
};

}  // namespace Mordane

#pragma once
#include "fight/records/Buff.h"

namespace Mordane {

// The pause of a hero whose stock is spent or whose gauge is full: all its attacks are banned, and the scripts show the
// time that is left. It lives in the State of its buff. What else the buff holds in its name goes when it stops.
class Reload {
 public:
  // `onDone` runs when the time is up, with the bans still on, and must stop it. False when the end of an attack that
  // was cut off has stopped it already.
  bool Start(BuffData& buff, int totalTime, Callable<void()> onDone);
  void Stop(BuffData& buff);  // at any time, also when it doesn't run
  bool IsRunning() const { return isRunning; }

 private:
  void Update(BuffData& buff, int totalTime);

  bool isRunning = false;
  int usedTime = 0;
  Callable<void()> onDone;
};

}  // namespace Mordane

#pragma once
#include <csignal>
#include <vector>

namespace Mordane {

// While this object exists, a signal to end (Ctrl-C, kill, a closed terminal, a closed pipe as in "./play | head") is
// only noted, so that the game can end properly after its frame. The program ends at once if the same signal comes
// again, unless it is that of a closed pipe, or if the frame goes on for some seconds more. If a script holds the frame
// up, its place is printed.
class Interruption {
 public:
  Interruption();
  ~Interruption();
  Interruption(const Interruption&) = delete;

  int GetSignal() const;  // 0 if none has come

 private:
  std::vector<std::pair<int, void (*)(int)>> handlersBefore;
};

}  // namespace Mordane

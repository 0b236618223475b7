#pragma once
#include <csignal>
#include <vector>

// While it stands, a signal to end (Ctrl-C, kill, a closed terminal, a reader that has gone: "./play | head") is only
// noted, so that the game ends after its frame with all that belongs to an end. The same signal again ends the program
// at once, and so does a frame that is not over some seconds later.
class Interruption {
 public:
  Interruption();
  ~Interruption();
  Interruption(const Interruption&) = delete;

  int GetSignal() const;  // 0: none has come

 private:
  std::vector<std::pair<int, void (*)(int)>> handlersBefore;
};

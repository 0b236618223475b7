#include <cstdio>
#include <exception>

#include "mordane/engine/Memory.h"
#include "mordane/host/Play.h"

using namespace Mordane;

int main(int count, char** arguments) {
  std::setvbuf(stdout, nullptr, _IOLBF, 1 << 16);  // by lines, also in a pipe, to keep step with the log
  const std::vector<std::string> given(arguments + 1, arguments + count);
  if (given == std::vector<std::string>{"--help"}) {
    std::fputs(PlayOptions::Usage, stdout);
    return 0;
  }
  Mordane::Engine::ReserveMemory();
  try {
    return Play(PlayOptions::Parse(given));
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}

#include <cstdio>
#include <exception>

#include "engine/Memory.h"
#include "host/Play.h"

using namespace Mordane;

int main(int count, char** arguments) {
  std::setvbuf(stdout, nullptr, _IOLBF, 1 << 16);  // by lines, also in a pipe, to keep step with the log
  const std::vector<std::string> given(arguments + 1, arguments + count);
  if (given == std::vector<std::string>{"--help"}) {
    std::fputs(PlayOptions::Usage, stdout);
    return 0;
  }
  engine::ReserveMemory();
  try {
    return Play(PlayOptions::Parse(given));
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}

#include <cstdio>
#include <exception>

#include "host/Play.h"

int main(int count, char** arguments) {
  const std::vector<std::string> given(arguments + 1, arguments + count);
  if (given == std::vector<std::string>{"--help"}) {
    std::fputs(PlayOptions::Usage, stdout);
    return 0;
  }
  try {
    PlayOptions::Parse(given);
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}

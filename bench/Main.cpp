#include <benchmark/benchmark.h>

#include "mordane/engine/Memory.h"

int main(int count, char** arguments) {
  Mordane::ReserveMemory();  // as the game does
  benchmark::Initialize(&count, arguments);
  benchmark::RunSpecifiedBenchmarks();
}

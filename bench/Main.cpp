#include <benchmark/benchmark.h>

#include "mordane/engine/Memory.h"

int main(int count, char** arguments) {
  Mordane::Engine::ReserveMemory();  // as the game does
  benchmark::Initialize(&count, arguments);
  benchmark::RunSpecifiedBenchmarks();
}

#include <benchmark/benchmark.h>

#include "engine/Memory.h"

int main(int count, char** arguments) {
  engine::ReserveMemory();  // as the game does
  benchmark::Initialize(&count, arguments);
  benchmark::RunSpecifiedBenchmarks();
}

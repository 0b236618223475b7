#include "mordane/engine/math/Random.h"

#include <cstdlib>
#include <stdexcept>

namespace Mordane::Engine {

namespace {

constexpr int32_t Modulus = INT32_MAX;

// a - b, modulo `Modulus`.
int32_t Difference(int32_t a, int32_t b) {
  const int32_t difference = a - b;
  return difference < 0 ? difference + Modulus : difference;
}

}  // namespace

void Random::Seed(int32_t seed) {
  int32_t last = 161803398 - (seed == INT32_MIN ? Modulus : std::abs(seed));
  table[55] = last;
  int32_t next = 1;
  for (int i = 1; i < 55; ++i) {
    const int place = 21 * i % 55;
    table[place] = next;
    next = Difference(last, next);
    last = table[place];
  }
  for (int round = 0; round < 4; ++round)
    for (int i = 1; i < 56; ++i) table[i] = Difference(table[i], table[1 + (i + 30) % 55]);
  first = 0;
  second = 21;
}

int32_t Random::Next() {
  if (++first == 56) first = 1;
  if (++second == 56) second = 1;
  int32_t number = Difference(table[first], table[second]);
  if (number == Modulus) --number;
  return table[first] = number;
}

double Random::NextDouble() { return Next() * (1.0 / Modulus); }

int32_t Random::Range(int32_t from, int32_t end) {
  if (end < from) throw std::invalid_argument("Random.Range: the end lies below the start");
  const int64_t span = int64_t{end} - from;
  if (span <= Modulus) return from + static_cast<int32_t>(NextDouble() * static_cast<double>(span));
  // One draw has too few values for a wider range: a second one gives the sign.
  const int32_t size = Next();
  const double number = Next() % 2 == 0 ? -size : size;
  const double sample = (number + (Modulus - 1)) / (2.0 * Modulus - 1);
  return static_cast<int32_t>(static_cast<int64_t>(sample * static_cast<double>(span)) + from);
}

float Random::Range(float from, float to) { return (to - from) * static_cast<float>(NextDouble()) + from; }

Random& Random::Host() {
  static Random random;
  return random;
}
Random& Random::Looks() {
  static Random random;
  return random;
}

}  // namespace Mordane::Engine

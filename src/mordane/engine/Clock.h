#pragma once
#include <cstdint>
#include <ctime>
#include <optional>

namespace Mordane::Engine {

// Real time, which the time scale does not affect. For the main thread only.
struct Clock {
  // Time since the start: the sum of the real lengths of all frames. So tests step through a long wait without
  // sleeping.
  static int64_t UptimeMilliseconds();
  static double UptimeSeconds();

  // Time since 1970-01-01 UTC, by the machine's clock or from the date that SetUtc has set.
  static int64_t UtcMilliseconds();
  static int64_t UtcSeconds() { return UtcMilliseconds() / 1000; }
  static std::tm LocalTime();

  // Sets the date, which then advances with the frames. nullopt returns to the machine's clock, as the end of the world
  // does.
  static void SetUtc(std::optional<int64_t> milliseconds);
  // Sets how far the local time is ahead of UTC; nullopt means the machine's time zone.
  static void SetZone(std::optional<int> minutesAhead);

  // Called by World.
  static void Advance(float realSeconds);
  static void Reset();
};

}  // namespace Mordane::Engine

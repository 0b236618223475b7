#pragma once
#include <cstdint>
#include <ctime>
#include <optional>

namespace engine {

// Real time, which no time scale changes. For the main thread.
struct Clock {
  // Since the start: the sum of the frames' real lengths, so tests step through a long wait without sleeping.
  static int64_t UptimeMilliseconds();
  static double UptimeSeconds();

  // Since 1970-01-01 UTC. The machine's time, unless one was set.
  static int64_t UtcMilliseconds();
  static int64_t UtcSeconds() { return UtcMilliseconds() / 1000; }
  static std::tm LocalTime();

  // From now on the date is this one, and goes on with the frames. None gives the machine's back, as the world's end
  // does.
  static void SetUtc(std::optional<int64_t> milliseconds);
  // How far the local time is ahead of UTC; none for the machine's zone.
  static void SetZone(std::optional<int> minutesAhead);

  // For the frame.
  static void Advance(float realSeconds);
  static void Reset();
};

}  // namespace engine

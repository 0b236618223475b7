#include "mordane/engine/Clock.h"

#include <chrono>

namespace Mordane::Engine {

static int64_t uptimeMicroseconds = 0;  // an integer, so that a hundred frames of 0.01 s are exactly a second
static std::optional<int64_t> utcAtStart;
static std::optional<int> zoneMinutes;

int64_t Clock::UptimeMilliseconds() { return uptimeMicroseconds / 1000; }
double Clock::UptimeSeconds() { return static_cast<double>(uptimeMicroseconds) / 1e6; }

int64_t Clock::UtcMilliseconds() {
  using namespace std::chrono;
  if (utcAtStart) return *utcAtStart + UptimeMilliseconds();
  return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

std::tm Clock::LocalTime() {
  const std::time_t seconds = UtcSeconds() + zoneMinutes.value_or(0) * 60;
  std::tm time{};
  zoneMinutes ? gmtime_r(&seconds, &time) : localtime_r(&seconds, &time);
  return time;
}

void Clock::SetUtc(std::optional<int64_t> milliseconds) {
  utcAtStart = milliseconds;
  if (utcAtStart) *utcAtStart -= UptimeMilliseconds();
}

void Clock::SetZone(std::optional<int> minutesAhead) { zoneMinutes = minutesAhead; }

void Clock::Advance(float realSeconds) { uptimeMicroseconds += std::llround(static_cast<double>(realSeconds) * 1e6); }

void Clock::Reset() {
  uptimeMicroseconds = 0;
  utcAtStart.reset();
  zoneMinutes.reset();
}

}  // namespace Mordane::Engine

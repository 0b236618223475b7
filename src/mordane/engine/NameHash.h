#pragma once
#include <cstdint>
#include <string_view>

namespace Mordane::Engine {

// The number that identifies a name, for animation states and sounds. Files store it, so the function must not change.
constexpr int NameHash(std::string_view name) {
  uint32_t hash = 2166136261u;
  for (const char c : name) hash = (hash ^ static_cast<uint8_t>(c)) * 16777619u;
  return static_cast<int>(hash);
}

}  // namespace Mordane::Engine

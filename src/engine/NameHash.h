#pragma once
#include <cstdint>
#include <string_view>

namespace engine {

// The number by which animation states, shader properties and sounds are known; files store it, so it never changes.
constexpr int NameHash(std::string_view name) {
  uint32_t hash = 2166136261u;
  for (const char c : name) hash = (hash ^ static_cast<uint8_t>(c)) * 16777619u;
  return static_cast<int>(hash);
}

}  // namespace engine

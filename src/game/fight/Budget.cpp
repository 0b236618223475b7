#include "fight/Budget.h"

#include "engine/Log.h"

namespace Mordane {

constinit Firing::Chain Firing::chain;

bool Firing::TellSpent() {
  const std::string row = chain.table ? fmt::format("{} {}", chain.table, chain.id) : "A hit";
  engine::LogError(row + ": it sets off more and more without end; the rest is left out");
  return false;
}

bool HasRoom(size_t count, size_t maxCount, const char* table, int id) {
  if (count < maxCount) return true;
  engine::LogError(fmt::format("{} {}: refused, since {} run already", table, id, maxCount));
  return false;
}

}  // namespace Mordane

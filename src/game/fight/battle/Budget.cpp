#include "fight/battle/Budget.h"

#include <set>

#include "engine/Log.h"
#include "foundation/Singleton.h"

namespace Mordane {

constinit Firing::Chain Firing::chain;
constinit Firing::Tick Firing::tick;

bool Firing::TellSpent() {
  if (std::exchange(tick.isTold, true)) return false;  // later chains may only suffer from the first
  const std::string row = chain.table ? fmt::format("{} {}", chain.table, chain.id) : "A hit";
  engine::LogError(row + ": it sets off more and more without end; the rest is left out");
  return false;
}

bool Firing::TellFull(size_t count) const {
  struct ToldRows : std::set<std::pair<std::string_view, int>> {};
  chain.left = -1;
  tick.isTold = true;
  if (Corvane::KeptState<ToldRows>().emplace(table, id).second)
    engine::LogError(fmt::format("{} {}: refused, since {} run already", table, id, count));
  return false;
}

}  // namespace Mordane

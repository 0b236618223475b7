#include "fight/battle/Budget.h"

#include <map>

#include "engine/Log.h"

namespace Mordane {

namespace {

// What all rows share in a tick.
struct Tick {
  int64_t number = 0;
  int64_t mostWork = 0;  // that may be caused by reactions; takes about a tenth of a second where it is highest
  int64_t work = 0;
  int newHandlerCount = 0, summonCount = 0;
  std::map<int, int> summons;  // by skill
};
Tick tick;

constexpr int MaxDepth = 200;  // of reactions within each other; more would need too much of the stack

// True as long as `own` is a smaller part of what is left than one to `others`.
bool HasShare(int64_t own, int64_t all, int64_t most, int others = 4) {
  return own < (most - all) / others || own < most / 1000;
}

}  // namespace

bool BudgetRow::HasRoom(size_t own, size_t all, size_t most) {
  const int others = Reaction::GetRows().paying ? 4 : 1;
  if (HasShare(static_cast<int64_t>(own), static_cast<int64_t>(all), static_cast<int64_t>(most), others)) return true;
  Tell("refused, since there are too many already");
  return false;
}

bool BudgetRow::IsSpent() const {
  return tick == Mordane::tick.number && !HasShare(work, Mordane::tick.work, Mordane::tick.mostWork);
}

void BudgetRow::Tell(const char* what) {
  if (!std::exchange(isTold, true)) engine::LogError(fmt::format("{} {}: {}", table, id, what));
}

Reaction::Reaction(BudgetRow* row, Kind kind)
    : Reaction(innermost ? Rows{row ? row : innermost->rows.acting, innermost->rows.acting}
                         : Rows{row, kind == Start ? nullptr : row}) {
  if (kind == Start) work += 20;
}
Reaction::Reaction(const Rows& itsRows)
    : outer(innermost), rows(itsRows), depth(outer ? outer->depth + 1 : 1), isPossible(IsPossible()) {
  ++work;
  Charge();
  innermost = this;
}
Reaction::~Reaction() {
  Charge();
  innermost = outer;
}

void Reaction::Charge() {
  static int64_t charged = 0;
  const int64_t amount = work - std::exchange(charged, work);
  BudgetRow* const payer = GetRows().paying;
  if (!payer) return;
  if (std::exchange(payer->tick, tick.number) != tick.number) payer->work = 0;
  payer->work += amount;
  tick.work += amount;
}

bool Reaction::IsPossible() const {
  if (tick.work > tick.mostWork && rows.paying && rows.paying->IsSpent()) return false;
  if (depth <= MaxDepth || (depth <= 2 * MaxDepth && !IsRepeated())) return true;
  if (rows.acting) rows.acting->Tell("it sets itself off again and again; the rest is left out");
  return false;
}
bool Reaction::IsRepeated() const {
  for (const Reaction* reaction = outer; reaction; reaction = reaction->outer)
    if (reaction->rows.acting == rows.acting) return true;
  return false;
}

bool Reaction::MayBegin() {
  BudgetRow* const payer = GetRows().paying;
  if (!payer) return true;
  Charge();
  if (!payer->IsSpent()) return true;
  ++work;  // asking often costs time, too
  payer->Tell("it sets off too much; the rest is left out until the next tick");
  return false;
}

bool Reaction::MaySummon(int skillID) {
  int& own = tick.summons[skillID];
  if (!MayBegin() || !HasShare(own, tick.summonCount, 500)) return false;
  ++own;
  ++tick.summonCount;
  return true;
}

void Reaction::StartTick(int fighterCount) {
  const int64_t last = tick.number;
  tick = {};
  tick.number = last + 1;
  tick.mostWork = std::min(400'000 + 4000 * fighterCount, 2'000'000);
}

bool Reaction::MayJoinTick() { return ++tick.newHandlerCount <= 3000; }

}  // namespace Mordane

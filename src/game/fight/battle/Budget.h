#pragma once
#include <algorithm>
#include <cstddef>

// Limits that keep rows of the game's tables from running away: rows may set off themselves and each other, and their
// numbers may be anything.
namespace Mordane {

// One step of a chain in which things set each other off: a buff that is added or fires, a cast, a shot, an effect, a
// hit, a summon, a recount of stacks. The outermost step opens a budget, and each step costs its depth in the chain, so
// that a chain may be wide or deep but not both. Once the budget is spent, all further steps of the chain are refused
// and the log names the first row in it.
//
//   const Firing firing("table_buff", id);
//   if (!firing) return 0;
class Firing {
 public:
  Firing() : Firing(nullptr, 0) {}  // a step without a row of its own
  Firing(const char* itsTable, int itsId) : table(itsTable), id(itsId) {
    if (++chain.depth == 1) chain = {.depth = 1, .left = GetBudget()};
    if (!chain.table) chain.table = table, chain.id = id;
    isAllowed = chain.left >= 0 && ((chain.left -= chain.depth) >= 0 || TellSpent());
  }
  Firing(const Firing&) = delete;
  ~Firing() {
    if (--chain.depth == 0) tick.spare -= std::max(0, GetBudget() - std::max(0, chain.left) - OwnBudget);
  }
  explicit operator bool() const { return isAllowed; }
  // Whether this step may summon. Each summon costs the scripts a whole new character, so a tick allows only a few. One
  // more spends the chain.
  bool MaySummon() const { return isAllowed && (--tick.summons >= 0 || (chain.left = -1, TellSpent())); }
  static void StartTick() { tick = {}; }  // called by the battle
  // For steps that multiply within a tick without being one chain. Takes from what all chains of the tick share; false
  // if too little is left.
  static bool TakeSpare() { return tick.spare >= 2 * OwnBudget && (tick.spare -= 2 * OwnBudget, true); }
  static bool IsSpent() { return chain.depth > 0 && chain.left < 0; }

  // Whether this step may add one more to the `count` that run already. This stops rows that multiply from tick to
  // tick, such as a shot that ends in two of its kind. If not, the chain is spent and the log names the row once.
  bool HasRoom(size_t count, size_t maxCount) const { return isAllowed && (count < maxCount || TellFull(count)); }

 private:
  struct Chain {
    int depth = 0;
    int left = 0;
    const char* table = nullptr;
    int id = 0;
  };
  // Log the row that ran away. Both return false.
  static bool TellSpent();
  bool TellFull(size_t count) const;

  // What all chains of a tick share. Where one chain runs away, many do, so each has only a small budget of its own,
  // enough for a hit and the reactions to it, and takes the rest from here.
  struct Tick {
    int spare = 300'000;
    int summons = 100;
    bool isTold = false;
  };
  static constexpr int OwnBudget = 50, MostOfSpare = 100'000;
  static int GetBudget() { return OwnBudget + std::min(MostOfSpare, tick.spare); }

  static Chain chain;
  static Tick tick;
  const char* table;
  int id;
  bool isAllowed;
};

// Limits how many shots, summons or strikes a row may ask for at once: `for (int i = 0; i < AtOnce(conf.count); ++i)`.
// Returns 0 in a chain whose budget is spent.
constexpr int MaxCountAtOnce = 1000;
inline int AtOnce(long long count) {
  return Firing::IsSpent() ? 0 : static_cast<int>(std::clamp<long long>(count, 0, MaxCountAtOnce));
}

// How many of each may run at the same time.
constexpr size_t MaxShots(size_t fighters) { return 2000 + 10 * fighters; }
constexpr size_t MaxHandsOffCasts(size_t fighters) { return 500 + 2 * fighters; }
constexpr size_t MaxBuffsOfFighter = 300;

}  // namespace Mordane

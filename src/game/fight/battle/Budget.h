#pragma once
#include <algorithm>
#include <compare>
#include <cstddef>
#include <string_view>
#include <vector>

// Limits that keep rows of the game's tables from running away: rows may set off themselves and each other, and their
// numbers may be anything.
namespace Mordane {

// One step of a chain in which things set each other off: a buff that is added or fires, a cast, a shot, an effect, a
// hit, a summon, a recount of stacks. Whatever begins while the object lives belongs to the same chain.
//
//   const ChainStep step("table_buff", id);
//   if (!step) return 0;
class ChainStep {
 public:
  // `table` is null for a step without a row of its own.
  explicit ChainStep(const char* itsTable = nullptr, int itsId = 0)
      : table(itsTable), id(itsId), outer(chain.innermost), depth(outer ? outer->depth + 1 : 1) {
    if (!outer) chain = {};
    chain.innermost = this;
    isAllowed = ++chain.stepCount <= FreeSteps || MayGoOn();
  }
  ChainStep(const ChainStep&) = delete;
  ~ChainStep() { chain.innermost = outer; }
  explicit operator bool() const { return isAllowed; }

  // Returns whether this step may add one more shot, cast or buff to the `count` that exist. If not, the log names the
  // row of the step once, and the chain goes on.
  bool HasRoom(size_t count, size_t maxCount) const { return isAllowed && (count < maxCount || TellFull(count)); }
  // Returns whether this step may summon. A tick allows few summons: each costs the scripts a whole new character.
  bool MaySummon() const;

  static void StartTick() { tick = {}; }  // called by the battle
  // Returns whether a tick handler that was added during the tick may still run in it. Otherwise handlers that add each
  // other would never end.
  static bool MayJoinTick() { return ++tick.newHandlerCount <= 3000; }
  // True in a chain that took too many steps. It may not begin anything more.
  static bool IsChainSpent() { return chain.innermost && chain.isSpent; }

 private:
  // The chain that is under way.
  struct Chain {
    const ChainStep* innermost = nullptr;  // of the steps that are under way
    int stepCount = 0;
    bool isSpent = false;
  };
  static constexpr int FreeSteps = 20;  // enough for a hit and the reactions to it, whatever happens in the tick
  static constexpr int MaxDepth = 400;  // steps within each other; more would need too much of the stack

  // A row that sets itself off too often has run away: it may not do so again until the next tick. All others go on.
  struct Row {
    std::string_view table;
    int id = 0;
    auto operator<=>(const Row&) const = default;
  };

  // What all chains of a tick share.
  struct Tick {
    int stepCount = 0;  // beyond the free ones
    int summonCount = 0;
    int newHandlerCount = 0;
    std::vector<Row> runaways;
  };
  static int GetMaxSteps();  // of a tick; a chain may take a quarter of them

  Row GetRow() const { return {table ? table : "", id}; }
  bool MayGoOn() const;
  bool IsRunaway() const;
  void StopRunaway() const;
  bool TellFull(size_t count) const;  // returns false

  static Chain chain;
  static Tick tick;
  const char* const table;
  const int id;
  const ChainStep* const outer;  // the step that set this one off, or null
  const int depth;
  bool isAllowed;
};

// Limits how many shots, summons or strikes a row may ask for at once: `for (int i = 0; i < LimitedCount(conf.count);
// ++i)`. Returns 0 in a chain that is spent.
constexpr int MaxCountAtOnce = 1000;
inline int LimitedCount(long long count) {
  return ChainStep::IsChainSpent() ? 0 : static_cast<int>(std::clamp<long long>(count, 0, MaxCountAtOnce));
}

// How many of each may run at the same time.
constexpr size_t MaxShots(size_t fighters) { return 2000 + 10 * fighters; }
constexpr size_t MaxHandsOffCasts(size_t fighters) { return 500 + 2 * fighters; }
constexpr size_t MaxBuffsOfFighter = 300;

}  // namespace Mordane

#pragma once
#include <algorithm>
#include <cstddef>

// Rows may feed themselves and each other, and their numbers may be anything. What keeps them from running away.
namespace Mordane {

// One step of a chain in which things set each other off: a buff that is added or fires, a cast, a shot, an effect, a
// hit, a summon, a recount. The outermost one opens a budget, and each costs as much as it lies deep: a chain may be
// wide, but not both long and wide. Once the budget is spent all further steps of the chain are refused, and one line
// names the first row in it.
//
//   const Firing firing("table_buff", id);
//   if (!firing) return 0;
class Firing {
 public:
  Firing() : Firing(nullptr, 0) {}  // a step without a row of its own
  Firing(const char* table, int id) {
    if (++chain.depth == 1) chain = {.depth = 1};
    if (!chain.table) chain.table = table, chain.id = id;
    isAllowed = chain.left >= 0 && ((chain.left -= chain.depth) >= 0 || TellSpent());
  }
  Firing(const Firing&) = delete;
  ~Firing() { --chain.depth; }
  explicit operator bool() const { return isAllowed; }

 private:
  struct Chain {
    int depth = 0;
    int left = 100'000;
    const char* table = nullptr;
    int id = 0;
  };
  static bool TellSpent();  // false

  static Chain chain;
  bool isAllowed;
};

// How many shots, summons or strikes a row may ask for at once. For every loop over a count from a row.
constexpr int MaxCountAtOnce = 1000;
constexpr int AtOnce(long long count) { return static_cast<int>(std::clamp<long long>(count, 0, MaxCountAtOnce)); }

// Rows may also multiply from tick to tick: a shot that ends in two of its kind. So many may run at the same time.
constexpr size_t MaxShots = 20'000, MaxHandsOffCasts = 2'000, MaxBuffsOfFighter = 300;
// Whether one more of this row may join `count` that run; logged when not.
bool HasRoom(size_t count, size_t maxCount, const char* table, int id);

}  // namespace Mordane

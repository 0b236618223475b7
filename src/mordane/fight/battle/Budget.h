#pragma once
#include <algorithm>
#include <cstddef>
#include <cstdint>

// Keeps the rows of the game's tables from running away: they may set off themselves and each other, and their numbers
// may be anything.
namespace Mordane {

// A row of a table, with the work that it has caused in this tick.
class BudgetRow {
 public:
  BudgetRow(const char* itsTable, int itsID) : table(itsTable), id(itsID) {}

  // Returns whether the row may have one more shot, cast or buff. It has `own` of them now, all rows together have
  // `all`, and there may be `most`. The first row that runs away gets half of `most`, the next one half of the rest, so
  // that others find room. Within reactions it is a fifth, so that the row's own casts, shots and timers find room,
  // too.
  bool HasRoom(size_t own, size_t all, size_t most);

 private:
  friend class Reaction;
  bool IsSpent() const;
  void Tell(const char* what);  // once, or a row that runs away in every tick would fill the log

  const char* const table;
  const int id;
  bool isTold = false;
  int64_t tick = 0;  // in which it caused the work
  int64_t work = 0;
};

// Lives while a row answers an event, or starts a buff, a cast or a shot.
//
// What casts, shots and timers do themselves is free and always happens. A row pays for what its reactions set off, and
// for its own reactions to something free. Once a row has used up its share of the tick, it begins nothing more until
// the next tick. It still hears events, though, and so it still ends and takes back whatever it has begun.
class Reaction {
 public:
  enum Kind {
    Answer,
    Start,  // is free, unless it lies within another reaction
  };
  explicit Reaction(BudgetRow* row, Kind kind = Answer);  // a record without a row acts for the reaction around it
  Reaction(const Reaction&) = delete;
  ~Reaction();
  // False if the row may not even hear the event: rows set off each other without beginning anything.
  explicit operator bool() const { return isPossible; }

  // Whose reaction is under way. With this, a part of the reaction can be done later.
  struct Rows {
    BudgetRow* acting = nullptr;
    BudgetRow* paying = nullptr;  // null for what is free
  };
  static Rows GetRows() { return innermost ? innermost->rows : Rows(); }
  explicit Reaction(const Rows& itsRows);

  static bool MayBegin();              // whether a buff, cast, shot, hit or summon may begin now
  static bool MaySummon(int skillID);  // a tick allows few summons: each costs the scripts a whole new character
  static void CountWork(int64_t amount) { work += amount; }  // raising an event is 1
  static void StartTick(int fighterCount);                   // called by the battle
  // Returns whether a tick handler that was added during the tick may still run in it. Otherwise handlers that add each
  // other would never end.
  static bool MayJoinTick();

 private:
  static void Charge();  // for the work since the last call
  bool IsPossible() const;
  bool IsRepeated() const;

  static inline const Reaction* innermost = nullptr;
  static inline int64_t work = 0;  // since the program began

  const Reaction* const outer;
  const Rows rows;
  const int depth;
  const bool isPossible;
};

// Limits how many shots, summons or strikes a row may ask for at once: `for (int i = 0; i < LimitedCount(conf.count);
// ++i)`.
constexpr int MaxCountAtOnce = 1000;
constexpr int LimitedCount(int64_t count) { return static_cast<int>(std::clamp<int64_t>(count, 0, MaxCountAtOnce)); }

// How many of each may run at the same time.
constexpr size_t MaxShots(size_t fighters) { return 4000 + 20 * fighters; }
constexpr size_t MaxHandsOffCasts(size_t fighters) { return 1000 + 4 * fighters; }
constexpr size_t MaxBuffsOfFighter = 600;

}  // namespace Mordane

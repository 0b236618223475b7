#pragma once
#include <cstdio>
#include <map>
#include <set>
#include <string>

#include "mordane/fight/battle/FightRecord.h"

namespace Mordane {

// Prints the course of a fight: casts, hits, buffs and deaths, each with its time. A table at the end sums up the
// fighters, each with his skills. It listens to every fighter that enters the battle, and changes nothing.
//
// Fighters have the names of their scene objects. The scripts' function "FightLogName"(table, id) names skills and
// buffs; without a name, the number is shown.
class FightLog {
 public:
  explicit FightLog(std::FILE* output, bool isOnlyTable = false);  // in color if the output is a terminal
  ~FightLog();
  FightLog(const FightLog&) = delete;

  void EndFrame();  // prints what has happened in the frame, with new and ended buffs
  void TellSums();  // prints the table, if anybody was hurt

 private:
  struct Deeds {
    int casts = 0, hits = 0, crits = 0;
    int64_t dealt = 0;
    void Add(const Deeds& more);
  };
  struct Tally {
    std::string name;
    int id = 0, camp = 0;
    int hp = 0, healed = 0;  // healed since the last frame
    int64_t taken = 0;
    int kills = 0;
    int64_t enteredAt = 0, leftAt = -1;  // -1 while it is there
    bool isDead = false;
    Deeds all;
    std::map<std::string, Deeds> skills;      // by name; also buffs that hurt
    std::set<std::string> buffs;              // those that were reported
    bool IsSameAs(const Tally& later) const;  // whether the fighter had left and was made anew, under the same name
    void Add(const Tally& later);
  };
  // One line: what one blow does to all its targets.
  struct Strike {
    int caster = 0;
    std::string skill{}, opening{}, hits{}, misses{};
  };

  void OnEnter(Fighter& fighter);
  void ListenToKits(Fighter& fighter, const Tally& tally);  // tells what only some heroes do
  template <class Args>
  void OnResult(const Args& args, const DamageResult& result);
  void OnCast(Tally& tally, int skill, int target);
  void OnDead(Tally& tally, int killer);
  void CompareBuffs(Tally& tally, const Fighter& fighter);

  void SumUp();                                // adds the fights that are over to the table
  std::string Open(const Tally& tally) const;  // the start of a line: time, name, health
  void Tell(const Tally& tally, const std::string& line);
  void TellStrike();  // and who has entered since
  void TellDeeds(const std::string& name, const Deeds& deeds, const std::string& rest);
  std::string Paint(std::string text, const Tally& tally) const;
  const std::string& NameOf(const char* table, int id);

  std::FILE* output;
  const bool isColored, isOnlyTable;
  std::map<int, Tally> fighters;                             // by character id; also those who have left this fight
  std::map<std::string, std::vector<Tally>> sums;            // by name; those of earlier fights
  std::map<int, FightRecord> listeners;                      // on each fighter in the battle, by character id
  std::map<std::pair<std::string, int>, std::string> names;  // by table and id
  Strike strike;
  std::string newcomers;  // not told yet
  size_t nameWidth = 11;  // of the longest name so far
  int enterListener = 0;
  std::shared_ptr<void> life = std::make_shared<int>();  // a removed listener may still be called in that frame
  int64_t begin = -1, lastHit = 0;
};

}  // namespace Mordane

#pragma once
#include <cstdio>
#include <map>
#include <string>

#include "fight/Battle.h"

// Tells a fight as it goes: who casts what, hits, buffs, deaths, each with its time, and a table at the end. It listens
// to every fighter that enters the battle and changes nothing.
//
// Fighters are called by the name of their scene object; skills and buffs by what the scripts' function
// "FightLogName"(table, id) answers, else by their number.
class FightLog {
 public:
  explicit FightLog(std::FILE* output);
  ~FightLog();  // the table, when there was a fight
  FightLog(const FightLog&) = delete;

  void EndFrame();  // notices new and ended buffs

 private:
  struct Fighter {
    std::string name;
    int id = 0, camp = 0;
    int64_t dealt = 0, taken = 0;
    int hits = 0, crits = 0, kills = 0;
    int64_t enteredAt = 0, diedAt = -1;
    std::map<int, std::string> buffs;  // those told of, by their number on the fighter
  };

  void OnEnter(Mordane::Character& character);
  void OnDamage(const Mordane::FightEventArgsDamage& args);
  void OnDead(Mordane::Character& character, int killer);
  void CompareBuffs(Fighter& fighter, const Mordane::Character& character);
  void Tell(const std::string& line);
  void TellSummary();
  Fighter* Find(int id);
  const std::string& NameOf(const char* table, int id);

  std::FILE* output;
  std::map<int, Fighter> fighters;  // by character id
  std::map<std::pair<std::string, int>, std::string> names;
  int enterListener = 0;
  int64_t begin = -1, lastHit = 0;
};

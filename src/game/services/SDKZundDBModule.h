#pragma once
#include "engine/tasks/Task.h"
#include "sdk/analytics/ZundDB.h"

namespace Mordane {

// One line of a leaderboard.
struct RankInfo : Counted {
  int Rank = -1;
  double Value = -1;
  std::optional<std::string> RankName, Name;  // of the leaderboard, and of the player

  void Debug() const;  // writes it to the log
};
DESCRIBE_CLASS(RankInfo)

// Analytics, with all operations of the service, and the leaderboards of the cloud back end.
struct SDKZundDBModule : ZundDB {
  static void InitZundDB(const std::string& version, const std::string& channel, bool isCN);
  // Tells the service the player and the last game server.
  static void SetZundDBInfo(const std::string& userID, const std::string& userName, const std::string& loginType);
  // From now on, events contain the hero that the player used last, as "#heroID".
  static void RegisterDynamicProperties();

  // Each calls func(tbl, answer) if both are given, but not after an error or for the next player. GetRank answers with
  // the player's own line, else with the first line near it, else with one that has -1 and no names.
  static Task<> GetRank(std::string rankName, ScriptValue tbl, ScriptValue func);
  static Task<> GetRankingList(std::string rankName, ScriptValue tbl, ScriptValue func);  // the first 100
  static Task<> UpdateStatistics(std::map<std::string, double> statistics, ScriptValue tbl, ScriptValue func);
};

}  // namespace Mordane

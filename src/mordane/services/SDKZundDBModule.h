#pragma once
#include "mordane/engine/tasks/Task.h"
#include "mordane/sdk/analytics/ZundDB.h"

namespace Mordane {

// One line of a leaderboard.
struct RankInfo : Counted {
  int Rank = -1;  // place on the leaderboard, or -1
  double Value = -1;
  std::optional<std::string> RankName;  // of the leaderboard
  std::optional<std::string> Name;      // of the player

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

  // If the player logs out before the answer, none of these calls `func`.

  // Calls func(tbl, RankInfo) with the player's own line of a leaderboard; without one with the first line near it, or
  // with one that has the Rank -1. Does not call it after an error, or without `tbl`.
  static Task<> GetRank(std::string rankName, ScriptValue tbl, ScriptValue func);
  // Calls func(tbl, list of RankInfo) with the first 100 lines of a leaderboard. Does not call it after an error, or
  // without `tbl`.
  static Task<> GetRankingList(std::string rankName, ScriptValue tbl, ScriptValue func);
  // Writes the player's values to leaderboards, by their names, and then calls func(tbl). Does not call it after an
  // error, or without `tbl`.
  static Task<> UpdateStatistics(std::map<std::string, double> statistics, ScriptValue tbl, ScriptValue func);
};

}  // namespace Mordane

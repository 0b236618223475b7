#pragma once
#include "sdk/cloud/DovraUser.h"

namespace Mordane {

enum class DovraLeaderboardOrder { Ascending, Descending };
enum class DovraLeaderboardUpdateStrategy { Better, Last, Sum };
enum class DovraLeaderboardVersionChangeInterval { Never, Day, Week, Month };

// Whom a value belongs to: one of the three, by the member type of the leaderboard.
struct DovraLeaderboardMember {
  explicit DovraLeaderboardMember(const DovraValue& data);
  std::shared_ptr<DovraUser> User;
  std::shared_ptr<DovraObject> Object;
  std::string Entity;
};

struct DovraStatistic : DovraLeaderboardMember {
  explicit DovraStatistic(const DovraValue& data);
  std::string Name;
  double Value;
  int Version;
};

struct DovraRanking : DovraLeaderboardMember {
  explicit DovraRanking(const DovraValue& data);
  int Rank;
  std::string StatisticName;
  double Value;
  std::vector<DovraStatistic> IncludedStatistics;
};

// Which lines of a leaderboard are wanted, and what of their members.
struct DovraRankingPage {
  int version = -1;  // the present one
  int skip = 0, limit = 10;
  std::vector<std::string> selectKeys = {}, includeKeys = {}, includeStatistics = {};
};

// The ranking by one statistic, as a value: it need not outlive its tasks, and those that change it answer the new one.
struct DovraLeaderboard {
  using Statistics = Task<std::vector<DovraStatistic>>;
  using Rankings = Task<std::vector<DovraRanking>>;
  static constexpr const char* UserMembers = "_User";
  static constexpr const char* EntityMembers = "_Entity";  // free names; any other member type is a class of records

  // The server is not asked.
  static DovraLeaderboard CreateWithoutData(const std::string& statisticName, std::string memberType = UserMembers);

  // `overwrite` stores the values whatever the update strategy says.
  static Statistics UpdateStatistics(std::shared_ptr<DovraUser> user, std::map<std::string, double> statistics,
                                     bool overwrite = false);
  Rankings GetResults(const DovraRankingPage& page) const;
  Rankings GetResults(std::shared_ptr<DovraUser> aroundUser, DovraRankingPage page) const;

  // The statistics of one member, by its type and id: those named, or all.
  static Statistics GetStatistics(std::string memberType, std::string id, std::vector<std::string> names = {});
  static Statistics GetUsersStatistics(std::string statisticName, std::vector<std::string> userIds);
  static Task<> DeleteStatistics(std::string memberType, std::string id, std::vector<std::string> names);

  // For tools, which have the master key.
  Task<DovraLeaderboard> Create() const;
  Task<DovraLeaderboard> Fetch() const;
  Task<DovraLeaderboard> Reset() const;
  Task<DovraLeaderboard> ChangeUpdateStrategy(DovraLeaderboardUpdateStrategy strategy) const;
  Task<DovraLeaderboard> ChangeVersionChangeInterval(DovraLeaderboardVersionChangeInterval interval) const;
  Task<> Destroy() const;
  Task<DovraList> GetArchives(int skip, int limit) const;  // of its earlier versions

  std::string StatisticName, MemberType = UserMembers;
  DovraLeaderboardOrder Order = DovraLeaderboardOrder::Descending;
  DovraLeaderboardUpdateStrategy UpdateStrategy = DovraLeaderboardUpdateStrategy::Better;
  DovraLeaderboardVersionChangeInterval VersionChangeInterval = DovraLeaderboardVersionChangeInterval::Never;
  int Version = 0;
  std::optional<DovraDate> NextResetAt = {}, CreatedAt = {};
};

}  // namespace Mordane

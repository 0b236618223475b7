#pragma once
#include "mordane/sdk/cloud/DovraUser.h"

namespace Mordane {

enum class DovraLeaderboardOrder { Ascending, Descending };
enum class DovraLeaderboardUpdateStrategy { Better, Last, Sum };
enum class DovraLeaderboardVersionChangeInterval { Never, Day, Week, Month };

// The owner of a value. The member type of the leaderboard decides which of the three is set.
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

// Which lines of a leaderboard to fetch, and which data of their members.
struct DovraRankingPage {
  int version = -1;  // the current one
  int skip = 0, limit = 10;
  std::vector<std::string> selectKeys = {}, includeKeys = {}, includeStatistics = {};
};

// The ranking by one statistic. It need not outlive its tasks. Those that change it return the changed leaderboard.
struct DovraLeaderboard {
  using Statistics = Task<std::vector<DovraStatistic>>;
  using Rankings = Task<std::vector<DovraRanking>>;
  static constexpr const char* UserMembers = "_User";
  static constexpr const char* EntityMembers = "_Entity";  // free names; any other member type is a class of records

  // Does not ask the server.
  static DovraLeaderboard CreateWithoutData(const std::string& statisticName, std::string memberType = UserMembers);

  // `overwrite` stores the values regardless of the update strategy.
  static Statistics UpdateStatistics(std::shared_ptr<DovraUser> user, std::map<std::string, double> statistics,
                                     bool overwrite = false);
  Rankings GetResults(const DovraRankingPage& page) const;
  Rankings GetResults(std::shared_ptr<DovraUser> aroundUser, DovraRankingPage page) const;

  // Returns the named statistics of one member, or all if `names` is empty.
  static Statistics GetStatistics(std::string memberType, std::string id, std::vector<std::string> names = {});
  static Statistics GetUsersStatistics(std::string statisticName, std::vector<std::string> userIds);
  static Task<> DeleteStatistics(std::string memberType, std::string id, std::vector<std::string> names);

  // For tools only, since these need the master key.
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

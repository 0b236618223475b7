#include "mordane/sdk/cloud/DovraLeaderboard.h"

#include <span>

namespace Mordane {

namespace {

// The server's words for the enumerations, in their order.
constexpr const char* Orders[] = {"ascending", "descending"};
constexpr const char* Strategies[] = {"better", "last", "sum"};
constexpr const char* Intervals[] = {"never", "day", "week", "month"};

template <class Enum>
void ReadWord(const DovraValue& word, std::span<const char* const> words, Enum& into) {
  if (const auto found = std::ranges::find(words, word.Text()); found != words.end())
    into = static_cast<Enum>(found - words.begin());
}

Task<DovraLeaderboard> ReadBoard(DovraLeaderboard board, Task<DovraValue> request) {
  const DovraValue reply = co_await request;
  board.MemberType = reply["memberType"].TextOrNone().value_or(board.MemberType);
  ReadWord(reply["order"], Orders, board.Order);
  ReadWord(reply["updateStrategy"], Strategies, board.UpdateStrategy);
  ReadWord(reply["versionChangeInterval"], Intervals, board.VersionChangeInterval);
  if (!reply["version"].IsNone()) board.Version = reply["version"].Int();
  if (const auto date = reply["expiredAt"].Date()) board.NextResetAt = date;
  if (const auto date = reply["createdAt"].Date()) board.CreatedAt = date;
  co_return board;
}

template <class Line>
Task<std::vector<Line>> ReadLines(Task<DovraValue> request) {
  const DovraValue reply = co_await request;
  const DovraList& lines = ResultsOf(reply);
  co_return std::vector<Line>(lines.begin(), lines.end());
}

std::string PathOf(const DovraLeaderboard& board) {
  return "leaderboard/leaderboards/" + PercentEncode(Require(board.StatisticName, "statisticName"));
}

std::string StatisticsPath(const std::string& memberType, const std::string& id) {
  const char* members = memberType == DovraLeaderboard::UserMembers     ? "users"
                        : memberType == DovraLeaderboard::EntityMembers ? "entities"
                                                                        : "objects";
  return fmt::format("leaderboard/{}/{}/statistics", members, PercentEncode(Require(id, "ObjectId")));
}

DovraLeaderboard::Rankings ReadRanks(const std::string& path, const DovraRankingPage& page) {
  DovraMap query = {{"startPosition", page.skip}, {"maxResultsCount", page.limit}};
  if (page.version != -1) query.Set("version", page.version);
  if (!page.selectKeys.empty()) query.Set("selectKeys", Join(page.selectKeys));
  if (!page.includeKeys.empty()) query.Set("includeKeys", Join(page.includeKeys));
  if (!page.includeStatistics.empty()) query.Set("includeStatistics", Join(page.includeStatistics));
  return ReadLines<DovraRanking>(DovraHttpClient::Get({"leaderboard/leaderboards/" + path, {}, std::move(query)}));
}

}  // namespace

DovraLeaderboardMember::DovraLeaderboardMember(const DovraValue& data) : Entity(data["entity"].Text()) {
  if (const auto* user = data["user"].As<DovraMap>()) User = DovraObject::Decode<DovraUser>("_User", *user);
  if (const auto* object = data["object"].As<DovraMap>())
    Object = DovraObject::Decode((*object)["className"].Text(), *object);
}

DovraStatistic::DovraStatistic(const DovraValue& data)
    : DovraLeaderboardMember(data),
      Name(data["statisticName"].Text()),
      Value(data["statisticValue"].Number()),
      Version(data["version"].Int()) {}

DovraRanking::DovraRanking(const DovraValue& data)
    : DovraLeaderboardMember(data),
      Rank(data["rank"].Int()),
      StatisticName(data["statisticName"].Text()),
      Value(data["statisticValue"].Number()),
      IncludedStatistics(data["statistics"].Elements().begin(), data["statistics"].Elements().end()) {}

DovraLeaderboard DovraLeaderboard::CreateWithoutData(const std::string& statisticName, std::string memberType) {
  return {Require(statisticName, "statisticName"), std::move(memberType)};
}

DovraLeaderboard::Statistics DovraLeaderboard::UpdateStatistics(std::shared_ptr<DovraUser> user,
                                                                std::map<std::string, double> statistics,
                                                                bool overwrite) {
  DovraHttpClient::Call call{StatisticsPath(UserMembers, Require(user, "user")->ObjectId)};
  DovraList values;
  for (const auto& [name, value] : Require(statistics, "statistics"))
    values.push_back(DovraMap{{"statisticName", name}, {"statisticValue", value}});
  call.data = std::move(values);
  if (overwrite) call.query.Set("overwrite", 1);
  co_return co_await ReadLines<DovraStatistic>(DovraHttpClient::Post(std::move(call)));
}

DovraLeaderboard::Rankings DovraLeaderboard::GetResults(const DovraRankingPage& page) const {
  const char* kind = MemberType == UserMembers ? "user/" : MemberType == EntityMembers ? "entity/" : "object/";
  return ReadRanks(kind + PercentEncode(StatisticName) + "/ranks", page);
}

DovraLeaderboard::Rankings DovraLeaderboard::GetResults(std::shared_ptr<DovraUser> aroundUser,
                                                        DovraRankingPage page) const {
  const std::string id = PercentEncode(Require(aroundUser, "aroundUser")->ObjectId);
  co_return co_await ReadRanks("user/" + PercentEncode(StatisticName) + "/ranks/" + id, page);
}

DovraLeaderboard::Statistics DovraLeaderboard::GetStatistics(std::string memberType, std::string id,
                                                             std::vector<std::string> names) {
  DovraHttpClient::Call call{StatisticsPath(memberType, id)};
  if (!names.empty()) call.query.Set("statistics", Join(names));
  co_return co_await ReadLines<DovraStatistic>(DovraHttpClient::Get(std::move(call)));
}

DovraLeaderboard::Statistics DovraLeaderboard::GetUsersStatistics(std::string statisticName,
                                                                  std::vector<std::string> userIds) {
  const std::string path = "leaderboard/users/statistics/" + PercentEncode(Require(statisticName, "statisticName"));
  const DovraMap body = {{"ids", DovraList(userIds.begin(), userIds.end())}};
  co_return co_await ReadLines<DovraStatistic>(DovraHttpClient::Post({path, body}));
}

Task<> DovraLeaderboard::DeleteStatistics(std::string memberType, std::string id, std::vector<std::string> names) {
  const DovraMap query = {{"statistics", Join(Require(names, "statistics"))}};
  co_await DovraHttpClient::Delete({StatisticsPath(memberType, id), {}, query});
}

Task<DovraLeaderboard> DovraLeaderboard::Create() const {
  const DovraMap body = {{"statisticName", Require(StatisticName, "statisticName")},
                         {"order", Orders[static_cast<int>(Order)]},
                         {"updateStrategy", Strategies[static_cast<int>(UpdateStrategy)]},
                         {"versionChangeInterval", Intervals[static_cast<int>(VersionChangeInterval)]},
                         {"memberType", MemberType}};
  return ReadBoard(*this, DovraHttpClient::Post({"leaderboard/leaderboards", body}));
}

Task<DovraLeaderboard> DovraLeaderboard::Fetch() const {
  return ReadBoard(*this, DovraHttpClient::Get({PathOf(*this)}));
}

Task<DovraLeaderboard> DovraLeaderboard::Reset() const {
  return ReadBoard(*this, DovraHttpClient::Put({PathOf(*this) + "/incrementVersion"}));
}

Task<DovraLeaderboard> DovraLeaderboard::ChangeUpdateStrategy(DovraLeaderboardUpdateStrategy strategy) const {
  const DovraMap body = {{"updateStrategy", Strategies[static_cast<int>(strategy)]}};
  return ReadBoard(*this, DovraHttpClient::Put({PathOf(*this), body}));
}

Task<DovraLeaderboard> DovraLeaderboard::ChangeVersionChangeInterval(
    DovraLeaderboardVersionChangeInterval interval) const {
  const DovraMap body = {{"versionChangeInterval", Intervals[static_cast<int>(interval)]}};
  return ReadBoard(*this, DovraHttpClient::Put({PathOf(*this), body}));
}

Task<> DovraLeaderboard::Destroy() const { co_await DovraHttpClient::Delete({PathOf(*this)}); }

Task<DovraList> DovraLeaderboard::GetArchives(int skip, int limit) const {
  const DovraValue reply =
      co_await DovraHttpClient::Get({PathOf(*this) + "/archives", {}, {{"skip", skip}, {"limit", limit}}});
  co_return ResultsOf(reply);
}

}  // namespace Mordane

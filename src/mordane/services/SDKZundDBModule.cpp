/*
 * Sends the player's identity and properties to the analytics, and reads and writes leaderboards
 * for scripts. The leaderboard operations wait for the cloud and then call `func` with `tbl`,
 * unless `tbl` is missing or the player's session has ended meanwhile.
 */
#include "mordane/services/SDKZundDBModule.h"

#include <nlohmann/json.hpp>

#include "mordane/characters/CharacterManager.h"
#include "mordane/characters/Fighter.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/sdk/ServiceSettings.h"
#include "mordane/sdk/cloud/DovraLeaderboard.h"
#include "mordane/sdk/friends/QirFriendCore.h"
#include "mordane/services/PlayerModule.h"
#include "mordane/services/network/NetworkManager.h"

namespace Mordane {

void RankInfo::Debug() const {
  LogError(fmt::format("name:{},rankName:{},rank:{},value:{}", Name.value_or(""), RankName.value_or(""), Rank, Value));
}

SCRIPT_CLASS(RankInfo, FIELD(Rank), FIELD(Value), FIELD(RankName), FIELD(Name), OPERATION(Debug))

static Ref<RankInfo> InfoOf(const DovraRanking& line, const std::string& rankName) {
  const auto info = New<RankInfo>();
  info->Rank = line.Rank;
  info->Value = line.Value;
  info->RankName = rankName;
  // Name stays null if the line has no user.
  if (line.User) info->Name = line.User->GetUsername();
  return info;
}

void SDKZundDBModule::InitZundDB(const std::string& version, const std::string& channel, bool isCN) {
  Init(ServiceSettings::Get().analyticsClientId, channel, version, isCN);
}

void SDKZundDBModule::SetZundDBInfo(const std::string& userID, const std::string& userName,
                                    const std::string& loginType) {
  SetUser(userID, loginType);
  SetName(userName);
  SetServer(NetworkManager::GetIP());
}

void SDKZundDBModule::RegisterDynamicProperties() {
  // The object lives on between calls, so without a main player the last "#heroID" is reported
  // again; before the first hero it is empty.
  ZundDB::RegisterDynamicProperties([dic = Json::object()]() mutable {
    if (const Fighter* hero = CharacterManager::GetMainPlayer()) dic["#heroID"] = hero->CharacterConfigID;
    return dic;
  });
}

Task<> SDKZundDBModule::GetRank(std::string rankName, ScriptValue tbl, ScriptValue func) {
  // Created before the wait, so that it belongs to the player who asked. A rank that arrives after
  // the session has ended is dropped.
  const PlayerModule::Session session;
  const auto user = QirFriendCore::GetCurrentUser();
  const DovraRankingPage page{.limit = 10, .selectKeys = {"username"}};
  const auto lines = co_await DovraLeaderboard::CreateWithoutData(rankName).GetResults(user, page);
  auto own =
      std::ranges::find_if(lines, [&](const auto& line) { return line.User && line.User->ObjectId == user->ObjectId; });
  // If no line belongs to the user, the first one is taken. With no lines at all, `own` must not
  // be read, so the script gets a default RankInfo.
  if (own == lines.end()) own = lines.begin();
  if (tbl && !session.HasEnded()) func.Call(tbl, lines.empty() ? New<RankInfo>() : InfoOf(*own, own->StatisticName));
}

// Passes on up to 100 lines in the order the cloud returns them. An empty board gives an empty
// list, and `func` is still called.
Task<> SDKZundDBModule::GetRankingList(std::string rankName, ScriptValue tbl, ScriptValue func) {
  const PlayerModule::Session session;
  const DovraRankingPage page{.limit = 100, .selectKeys = {"username"}};
  const auto lines = co_await DovraLeaderboard::CreateWithoutData(rankName).GetResults(page);
  std::vector<Ref<RankInfo>> infos;
  for (const DovraRanking& line : lines) infos.push_back(InfoOf(line, rankName));
  if (tbl && !session.HasEnded()) func.Call(tbl, infos);
}

Task<> SDKZundDBModule::UpdateStatistics(std::map<std::string, double> statistics, ScriptValue tbl, ScriptValue func) {
  const PlayerModule::Session session;
  co_await DovraLeaderboard::UpdateStatistics(QirFriendCore::GetCurrentUser(), std::move(statistics));
  // Reached only after the update has finished, so the call tells the script that it can read the
  // ranks again.
  if (tbl && !session.HasEnded()) func.Call(tbl);
}

}  // namespace Mordane

#include "shared/CloudServer.h"

#include "mordane/engine/files/Encoding.h"

using namespace Mordane;
using namespace Mordane::Engine;

struct CloudServer::Call {
  const HttpServer::Request& request;
  std::string userId;
  DovraValue body, where;
  std::vector<std::string> segments;  // of the path, decoded
};

namespace {

struct Refusal {
  int status, code;
  const char* error;
};

DovraMap UserRecord(const std::string& id) {
  return {{"__type", "Pointer"},         {"className", "_User"},        {"objectId", id},
          {"username", "Name of " + id}, {"nickname", "Nick of " + id}, {"avater", id + ".png"}};
}

DovraMap RequestRecord(const std::string& id, const CloudServer::FriendRequest& request) {
  return {
      {"objectId", id}, {"status", "pending"}, {"user", UserRecord(request.from)}, {"friend", UserRecord(request.to)}};
}

DovraMap Results(DovraList results) { return {{"results", std::move(results)}}; }

std::vector<std::string> Split(std::string_view text, char separator) {
  std::vector<std::string> parts(1);
  for (const char c : text) c == separator ? void(parts.emplace_back()) : parts.back().push_back(c);
  return parts;
}

}  // namespace

CloudServer::CloudServer() {
  Route("GET /1.1/classes/_User/*", [](const Call& call) { return UserRecord(call.segments.back()); });
  Route("PUT /1.1/classes/_User/*", [](const Call&) { return DovraMap{{"updatedAt", "2023-11-14T22:13:20.000Z"}}; });
  Route("GET /1.1/users/strictlyQuery", [this](const Call& call) {
    const std::string& id = call.where.Entries().at(0).second.Text();
    return Results(hidden.contains(id) ? DovraList{} : DovraList{UserRecord(id)});
  });
  Route("POST /1.1/rtm/sign", [](const Call& call) {
    if (call.body["session_token"].Text() != SessionOf(call.userId)) throw Refusal{403, 211, "another's session"};
    return DovraMap{{"signature", "signed-for-" + call.userId}, {"timestamp", int64_t{1700000000000}}, {"nonce", "n"}};
  });
  RouteSaves();
  RouteFriends();
}

void CloudServer::RouteUnsigned(const std::string& route, HttpServer::Handler answer) {
  http.On(route, [this, answer](const HttpServer::Request& request) {
    const Mishap fate = mishap ? mishap(request) : Mishap{};
    HttpServer::Reply reply = fate.kind == Mishap::Refused ? HttpServer::Reply{500, "out of order"}
                              : fate.kind == Mishap::Page  ? HttpServer::Reply{.body = page}
                                                           : answer(request);
    reply.delayMilliseconds = fate.delayMilliseconds;
    reply.drops = fate.kind == Mishap::AnswerLost;
    if (fate.kind == Mishap::AnswerCut) reply.cutAfter = reply.body.size() / 2;
    return reply;
  });
}

void CloudServer::Route(const std::string& route, std::function<DovraValue(const Call&)> answer) {
  RouteUnsigned(route, [answer](const HttpServer::Request& request) -> HttpServer::Reply {
    try {
      const std::string sign = request.headers.Get("X-Dovra-Sign"), session = request.headers.Get("X-Dovra-Session");
      const std::string time = sign.substr(sign.find(',') + 1);
      if (request.headers.Get("X-Dovra-Id") != AppId || sign != Md5Hex(time + AppKey) + "," + time)
        throw Refusal{401, 401, "Unauthorized."};
      if (!session.starts_with(SessionOf(""))) throw Refusal{403, 211, "Could not find user."};
      Call call{request, session.substr(SessionOf("").size()), DovraJsonConverter::Read(request.body),
                DovraJsonConverter::Read(request.Query("where")), Split(request.path, '/')};
      for (std::string& segment : call.segments) segment = PercentDecode(segment);
      return {.body = answer(call).ToJson()};
    } catch (const Refusal& refusal) {
      return {refusal.status, DovraValue(DovraMap{{"code", refusal.code}, {"error", refusal.error}}).ToJson()};
    }
  });
}

void CloudServer::AddSave(const std::string& owner, const std::string& name, std::string bytes, std::string fileName,
                          double playedTime) {
  const std::string id = std::to_string(++lastId);
  files[id] = {std::move(fileName), std::move(bytes)};
  saves.push_back({id, owner, name, id, playedTime});
}

void CloudServer::RouteSaves() {
  const auto urlOf = [this](const std::string& id) { return http.Url("/files/" + id + "/" + files.at(id).name); };
  Route("POST /1.1/fileTokens", [this, urlOf](const Call& call) {
    const std::string id = std::to_string(++lastId);
    files[id].name = call.body["name"].Text();
    return DovraMap{{"objectId", id},         {"url", urlOf(id)},   {"upload_url", http.Url("/upload/" + id)},
                    {"provider", provider},   {"bucket", "bucket"}, {"key", id},
                    {"token", "upload-token"}};
  });
  RouteUnsigned("* /upload/*", [this](const HttpServer::Request& request) {
    files.at(Split(request.path, '/').at(2)).bytes = request.body;
    return HttpServer::Reply{.body = "{}"};
  });
  RouteUnsigned("GET /files/*", [this](const HttpServer::Request& request) {
    return HttpServer::Reply{.body = files.at(Split(request.path, '/').at(2)).bytes};
  });
  Route("POST /1.1/fileCallback", [](const Call&) { return DovraMap{}; });
  Route("POST /1.1/classes/_GameSave", [this](const Call& call) {
    if (call.body["user"]["objectId"].Text() != call.userId) throw Refusal{403, 119, "another's save"};
    saves.push_back({std::to_string(++lastId), call.userId, call.body["name"].Text(),
                     call.body["gameFile"]["objectId"].Text(), call.body["playedTime"].Number()});
    return DovraMap{{"objectId", saves.back().id}, {"createdAt", "2023-11-14T22:13:20.000Z"}};
  });
  Route("GET /1.1/classes/_GameSave", [this, urlOf](const Call& call) {
    if (call.request.Query("order") != "-createdAt" || call.request.Query("include") != "gameFile,cover" ||
        call.where["user"]["objectId"].Text() != call.userId)
      throw Refusal{400, 107, "not the query of a player's saves"};
    DovraList records;
    for (const Save& save : saves) {
      if (save.owner != call.userId) continue;
      DovraMap file = {{"__type", "File"}, {"url", urlOf(save.fileId)}};
      if (tellsFileSizes) file.Set("metaData", DovraMap{{"size", std::ssize(files[save.fileId].bytes)}});
      records.insert(
          records.begin(),
          DovraMap{{"objectId", save.id}, {"name", save.name}, {"playedTime", save.playedTime}, {"gameFile", file}});
    }
    return Results(records);
  });
  Route("DELETE /1.1/classes/_GameSave/*", [this](const Call& call) {
    std::erase_if(saves,
                  [&](const Save& save) { return save.id == call.segments.back() && save.owner == call.userId; });
    return DovraMap{};
  });
}

void CloudServer::RouteFriends() {
  Route("GET /friend/v1/rich-presence/config", [this](const Call&) {
    return DovraMap{{"enabled", int{wantsNotifications}}, {"webSocketUrl", notifications.GetAddress() + "/notify"}};
  });
  Route("GET /friend/v1/rich-presence/users", [this](const Call& call) {
    const std::string ids = call.request.Query("ids");
    DovraList presences;
    for (const std::string& id : Split(ids.substr(1, ids.size() - 2), ','))
      presences.push_back(
          DovraMap{{"online", online.contains(id)}, {"richPresence", DovraMap{{"at", id}, {"level", 3}}}});
    return Results(presences);
  });
  Route("GET /1.1/users/self/friends", [this](const Call& call) {
    const std::vector<std::string>& ids = friends[call.userId];
    if (call.request.Query("count") == "1")
      return DovraMap{{"count", int64_t{std::ranges::count(ids, call.where["followee"]["objectId"].Text())}}};
    DovraList records;
    for (const std::string& id : ids) records.push_back(DovraMap{{"followee", UserRecord(id)}});
    records.resize(std::min<size_t>(records.size(), std::stoi(call.request.Query("limit"))));
    return Results(records);
  });
  Route("DELETE /1.1/users/self/friendship/*", [this](const Call& call) {
    std::erase(friends[call.userId], call.segments.back());
    return DovraMap{};
  });
  Route("POST /1.1/users/friendshipRequests", [this](const Call& call) {
    friendRequests[std::to_string(++lastId)] = {call.body["user"]["objectId"].Text(),
                                                call.body["friend"]["objectId"].Text()};
    return DovraMap{};
  });
  Route("GET /1.1/classes/_FriendshipRequest", [this](const Call& call) {
    DovraList records;
    for (const auto& [id, request] : friendRequests)
      if (request.to == call.where["$and"].Elements().at(1)["friend"]["objectId"].Text())
        records.push_back(RequestRecord(id, request));
    return Results(records);
  });
  const auto find = [this](const std::string& id) {
    if (!friendRequests.contains(id)) throw Refusal{404, 101, "Object not found."};
    return friendRequests[id];
  };
  Route("GET /1.1/classes/_FriendshipRequest/*",
        [find](const Call& call) { return RequestRecord(call.segments.back(), find(call.segments.back())); });
  Route("DELETE /1.1/classes/_FriendshipRequest/*", [this](const Call& call) {
    friendRequests.erase(call.segments.back());
    return DovraMap{};
  });
  Route("PUT /1.1/users/friendshipRequests/*", [this, find](const Call& call) {
    const FriendRequest request = find(call.segments.at(4));
    friendRequests.erase(call.segments.at(4));
    if (call.segments.back() == "accept") friends[request.to].push_back(request.from);
    return DovraMap{};
  });
}

void CloudServer::Notify(const std::string& path, const DovraValue& body) {
  DovraMap frame = {{"header", DovraMap{{"path", path}}}};
  if (!body.IsNone()) frame.Set("body", body);
  for (const auto& peer : notifications.peers)
    if (peer->isOpen) peer->Send(DovraValue(frame).ToJson(), true);
}

int CloudServer::Count(const std::string& method, const std::string& pathStart) const {
  return static_cast<int>(std::ranges::count_if(http.requests, [&](const auto& request) {
    return request.method == method && request.path.starts_with(pathStart);
  }));
}

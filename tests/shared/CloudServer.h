#pragma once
#include <set>

#include "mordane/sdk/cloud/DovraValue.h"
#include "shared/HttpServer.h"
#include "shared/WebSocketServer.h"

// Stands in for the cloud back end and its friends service, as far as the game uses them. It refuses a request with a
// wrong signature or an unknown session, and shows a player only his own saves.
class CloudServer {
 public:
  static constexpr const char *AppId = "app-1", *AppKey = "ct-0123456789";
  static std::string SessionOf(const std::string& userId) { return "session-of-" + userId; }

  CloudServer();

  // Sends a notification to every client that is connected.
  void Notify(const std::string& path, const Mordane::DovraValue& body = {});
  int Count(const std::string& method, const std::string& pathStart) const;  // of requests so far

  struct Save {
    std::string id, owner, name, fileId;
    double playedTime = 0;
  };
  struct File {
    std::string name, bytes;
  };
  void AddSave(const std::string& owner, const std::string& name, std::string bytes,
               std::string fileName = "mordane_data_back", double playedTime = 0);
  std::vector<Save> saves;  // the oldest first
  std::map<std::string, File> files;
  std::string provider = "s3";
  bool tellsFileSizes = true;

  struct FriendRequest {
    std::string from, to;
  };
  std::map<std::string, std::vector<std::string>> friends;  // by player id; a player's name is "Name of " and the id
  std::map<std::string, FriendRequest> friendRequests;      // unanswered requests, by their ids
  std::set<std::string> online;
  std::set<std::string> hidden;  // players whom the search does not find
  bool wantsNotifications = true;

  // What goes wrong with a request. The server calls `mishap` before the request has any effect. A Page comes from a
  // public network, so the request never reaches the server.
  struct Mishap {
    enum { None, Refused, AnswerLost, AnswerCut, Page } kind = None;
    int64_t delayMilliseconds = 0;  // delays the answer
  };
  std::function<Mishap(const HttpServer::Request&)> mishap;
  std::string page = "<html>Please accept our terms</html>";

  HttpServer http;
  WebSocketServer notifications;

 private:
  struct Call;
  // `answer` returns the JSON of the reply.
  void Route(const std::string& route, std::function<Mordane::DovraValue(const Call&)> answer);
  void RouteUnsigned(const std::string& route, HttpServer::Handler answer);
  void RouteSaves();
  void RouteFriends();

  int lastId = 0;
};

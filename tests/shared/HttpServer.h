#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "mordane/engine/net/Http.h"

// A web server on the loopback address that uses real sockets, with or without TLS. It has no thread: it works in each
// frame, as the client does, and its handlers run on the test's thread.
//
//   HttpServer server;
//   server.On("GET /down/version.txt", {.body = "1.2.7"});
//   server.On("POST /1.1/*", [](const HttpServer::Request& request) { return HttpServer::Reply{.status = 201}; });
//   const auto task = Http::Fetch({.url = server.Url("/down/version.txt")});
//   ASSERT_TRUE(StepUntil([&] { return task.IsDone(); }));
class HttpServer {
 public:
  struct Request {
    std::string method, target;  // the target as the client sent it: "/users/a%20b?limit=1"
    std::string path;            // the target without its query, not decoded
    Mordane::HttpHeaders headers;
    std::string body;
    std::string Query(std::string_view name) const;  // the decoded value; empty when the query lacks the name
  };

  // The bytes of a connection that is no longer HTTP, such as a WebSocket.
  struct Stream {
    std::string input;   // received bytes; the reader removes what it has used
    std::string output;  // bytes to send in the next frames
    std::function<void()> onInput;
    bool closes = false;    // set this to close the connection once `output` is sent
    bool isClosed = false;  // by the client or the server
  };

  struct Reply {
    int status = 200;
    std::string body = {};
    Mordane::HttpHeaders headers = {};
    int64_t delayMilliseconds = 0;  // in the engine's time, which passes only while the test steps frames
    bool drops = false;             // closes the connection without an answer
    size_t cutAfter = SIZE_MAX;     // sends only this many bytes of the body, but announces its full length
    std::function<void(std::shared_ptr<Stream>)> takeOver = {};  // takes the connection after the reply's head
  };
  using Handler = std::function<Reply(const Request&)>;

  enum Security { Plain, Tls };
  explicit HttpServer(Security security = Plain);
  ~HttpServer();

  // A route is a method (or "*") and a path, which may end in "*". If several routes fit a request, the newest answers.
  // If none fits, the answer is 404.
  void On(std::string route, Handler handler);
  void On(std::string route, Reply reply);

  int Port() const;
  std::string Url(const std::string& path = "") const;  // "http://127.0.0.1:40123" and the path
  // The file of the certificate that all TLS servers of this process share. It is valid only for "127.0.0.1". Clients
  // trust it once Http::caFile names this file.
  static std::string CaFile();
  static std::string KeyFile();  // the certificate's key, for servers of other classes

  std::vector<Request> requests;  // all requests so far, in order

  // Accepts, reads, answers and writes what it can without waiting. Each frame calls this for every server.
  void Pump();

 private:
  struct Parts;
  std::unique_ptr<Parts> parts;
};

// Steps frames of this length until `isDone` returns true. Gives up and returns false after 20 seconds of real time.
bool StepUntil(const std::function<bool()>& isDone, float frameSeconds = 0);

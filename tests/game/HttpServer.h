#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/net/Http.h"

// A web server on the loopback address, over real sockets, with or without TLS. The frame moves it on, as it does the
// client: it has no thread, and its handlers run on the test's own.
//
//   HttpServer server;
//   server.On("GET /down/version.txt", {.body = "1.2.7"});
//   server.On("POST /1.1/*", [](const HttpServer::Request& request) { return HttpServer::Reply{.status = 201}; });
//   const auto task = Http::Fetch({.url = server.Url("/down/version.txt")});
//   ASSERT_TRUE(StepUntil([&] { return task.IsDone(); }));
class HttpServer {
 public:
  struct Request {
    std::string method, target;  // the target as it was sent: "/users/a%20b?limit=1"
    std::string path;            // without the query, not decoded
    engine::HttpHeaders headers;
    std::string body;
    std::string Query(std::string_view name) const;  // decoded; empty when there is none
  };

  // The bytes of a connection that is no longer HTTP, such as a WebSocket.
  struct Stream {
    std::string input;   // has come; take from it what you have read
    std::string output;  // goes out with the next frames
    std::function<void()> onInput;
    bool closes = false;    // set it to close once the output is out
    bool isClosed = false;  // by either side
  };

  struct Reply {
    int status = 200;
    std::string body = {};
    engine::HttpHeaders headers = {};
    int64_t delayMilliseconds = 0;  // of the engine's clock, which only a test's steps move
    bool drops = false;             // closes without an answer
    size_t cutAfter = SIZE_MAX;     // closes after so many bytes of the body, though it announced all
    std::function<void(std::shared_ptr<Stream>)> takeOver = {};  // gets the connection after the reply's head
  };
  using Handler = std::function<Reply(const Request&)>;

  enum Security { Plain, Tls };
  explicit HttpServer(Security security = Plain);
  ~HttpServer();

  // A route is a method or "*", and a path, which may end in "*". The last one given that fits answers; none gives 404.
  void On(std::string route, Handler handler);
  void On(std::string route, Reply reply);

  int Port() const;
  std::string Url(const std::string& path = "") const;  // "http://127.0.0.1:40123" and the path
  // The certificate of all TLS servers of this process, for "127.0.0.1" alone: set Http::caFile to it to trust them.
  static std::string CaFile();
  static std::string KeyFile();  // its key, for other servers

  std::vector<Request> requests;  // all that came, in order

  // Accepts, reads, answers and writes what it can without waiting. Each frame does it for every server.
  void Pump();

 private:
  struct Parts;
  std::unique_ptr<Parts> parts;
};

// Steps frames of this length until `isDone`; false when that takes more than 20 seconds of the machine's time.
bool StepUntil(const std::function<bool()>& isDone, float frameSeconds = 0);

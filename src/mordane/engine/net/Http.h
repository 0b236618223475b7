#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "mordane/engine/tasks/Routine.h"
#include "mordane/engine/tasks/Task.h"

namespace Mordane::Engine {

// The case of header names does not matter.
struct HttpHeaders : std::vector<std::pair<std::string, std::string>> {
  using vector::vector;
  std::string Get(std::string_view name) const;   // empty if there is none
  void Set(std::string name, std::string value);  // replaces an earlier one of this name
};

struct HttpRequest {
  // A field of a multipart form; a file if it has a file name.
  struct Part {
    std::string name = {}, bytes = {}, fileName = {}, contentType = {};
  };

  // Only GET and HEAD follow redirects: a redirected upload would lose its body, and still seem to succeed.
  std::string method = "GET";
  std::string url = {};  // http or https; a space in it is escaped
  // Headers may hold secrets, so a request with any but "Content-Type" follows no redirect.
  HttpHeaders headers = {};
  std::string body = {};
  std::vector<Part> parts = {};  // replace the body
  // For the whole request, by the machine's clock. 0: it ends only after a minute with less than 100 bytes a second.
  int timeoutMilliseconds = 0;
  size_t maxBytes = 64 << 20;  // a longer answer is an error
  // Called at most once a frame, when more has arrived. `total` is 0 while it is unknown.
  std::function<void(size_t received, size_t total)> onProgress = {};
};

struct HttpResponse {
  int status = 0;     // 0 if no answer came
  std::string error;  // of the transport: no connection, a bad certificate, too slow, too long, cut short
  HttpHeaders headers;
  std::string body;

  bool Succeeded() const { return error.empty() && status >= 200 && status < 300; }
  // The transport's error, or "HTTP 404"; empty after a success.
  std::string Failure() const;
};

// Refers to a request that was sent. Dropping it does not cancel the request.
class HttpTransfer {
 public:
  bool IsDone() const;
  const HttpResponse& GetResponse() const;  // complete once it is done
  // Ends the request at once, with an error. Its callback is not called.
  void Cancel() const;
  // For routines: co_await transfer.Done(); If many requests end at once, their routines go on in several frames.
  Routine::Wait Done() const;

 private:
  friend struct Http;
  std::shared_ptr<struct RunningTransfer> running;
};

// The web client. It never blocks: requests advance in each frame, and answers come at the start of a later frame,
// never inside the call. Certificates are always checked.
struct Http {
  static HttpTransfer Send(HttpRequest request, std::function<void(const HttpResponse&)> answered = {});
  // Never throws: a failure is in the response.
  static Task<HttpResponse> Fetch(HttpRequest request);

  // The certificates to trust, as a PEM file; empty for those of the system.
  static inline std::string caFile;

  // Called by World. Dropped requests never answer.
  static void Pump();
  static void DropAll();
};

// Empty if there is none.
std::string HostOf(const std::string& url);
// Encodes a value in a query, or one segment of a path: all but letters, digits and "-._~" becomes %XX. So do the dots
// of "." and "..", which would lead to another folder.
std::string PercentEncode(std::string_view text);
// A "%" without two digits stays as it is, and so does "+".
std::string PercentDecode(std::string_view text);

}  // namespace Mordane::Engine

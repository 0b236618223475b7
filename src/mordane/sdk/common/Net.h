#pragma once
#include "mordane/engine/files/JsonValue.h"
#include "mordane/engine/net/Http.h"
#include "mordane/engine/objects/SceneObject.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// The SDK's helper for JSON web services. Exactly one of the two callbacks runs for each request: `onResult` with the
// text of the reply, or `onError` with -1 and "empty url" or "Network Error". `parameters` is an object, or null.
class Net : public Component {
 public:
  using OnResult = std::function<void(const std::string& text)>;
  using OnError = std::function<void(int code, const std::string& message)>;
  static constexpr int TimeoutMilliseconds = 6000;

  static Net& Instance();

  void GetRequest(const std::string& url, const Json& parameters, OnResult onResult, OnError onError);
  void GetRequest(const std::string& url, OnResult onResult, OnError onError);
  void PostRequest(const std::string& url, const HttpHeaders& headers, const Json& parameters, OnResult onResult,
                   OnError onError);
  void PostRequest(const std::string& url, const Json& parameters, OnResult onResult, OnError onError);

  // "a=1&b=x%20y"
  static std::string DictToQueryString(const Json& dictionary);
};
DESCRIBE(Net)

}  // namespace Mordane

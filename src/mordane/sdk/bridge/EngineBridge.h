#pragma once
#include <functional>
#include <string>

#include "mordane/engine/files/JsonValue.h"
#include "mordane/foundation/Modules.h"

// The one way from the game to the native services of the phone: commands go out as JSON, results come back.
namespace Mordane {

struct Command {
  std::string service, method;
  std::string args;  // JSON text; empty without arguments
  bool callback = false;
  std::string callbackId;  // a new UUID if replies are wanted, else empty
  bool onceTime = false;

  // `arguments` is an object, or null for none. A value that is itself an object is sent as JSON text.
  Command(std::string service, std::string method, bool callback, bool onceTime, const Json& arguments);
  std::string ToJSON() const;
};

struct Result {
  static constexpr int RESULT_SUCCESS = 0, RESULT_ERROR = -1;
  int code = RESULT_SUCCESS;
  std::string message = {};
  std::string content = {};  // JSON text, or a bare word

  // Missing keys keep their defaults. An unreadable text gives a Result with RESULT_ERROR.
  static Result Parse(std::string_view text);
  std::string ToJSON() const;
  std::string ToLog() const;  // ToJSON with secrets masked
};
// A reply without content is a failure, whatever its code.
inline bool checkResultSuccess(const Result& result) {
  return result.code == Result::RESULT_SUCCESS && !result.content.empty();
}

// For the main thread only. Only Android has a native side; elsewhere nothing is sent, and no reply comes.
class EngineBridge {
 public:
  using Action = std::function<void(const Result&)>;
  static constexpr const char* NativeClass = "com.qir.common.bridge.Bridge";

  static EngineBridge& GetInstance();
  EngineBridge();

  // Tells the native side which class implements an interface. A failure is logged.
  void Register(const std::string& serviceClzName, const std::string& serviceImplName);
  void CallHandler(const Command& command);
  // `action` is called on the main thread, at the start of a later frame, with each reply in order. The native side may
  // reply on any thread.
  void CallHandler(const Command& command, Action action);

 private:
  bool hasNativeSide;
};

// A named service behind the bridge. The constructor registers its classes, if it has any.
class NativeService {
 public:
  explicit NativeService(std::string name, const char* interfaceClass = nullptr, const char* implClass = nullptr);

  void Tell(const char* method) const;
  void Tell(const char* method, const Json& arguments, bool onceTime = false) const;
  void Ask(const char* method, EngineBridge::Action action) const;
  void Ask(const char* method, const Json& arguments, EngineBridge::Action action) const;

  const std::string name;
};

}  // namespace Mordane

#pragma once
#include <functional>
#include <map>
#include <string>
#include <vector>

namespace Mordane::Engine {

// The part of the phone's operating system that the game uses. Here calls are only recorded, and the host or a test
// sets the answers. A native object is identified by its class, since the game holds one of each.
struct PhoneSystem {
  // An interface that the game implements for the native side, which keeps it and calls its methods by name.
  using Proxy = std::function<std::string(const std::string& method, const std::string& argument)>;
  struct Call {
    std::string className, method;
    std::vector<std::string> arguments;
    Proxy proxy = {};  // the last argument, if the call has one
  };
  static inline std::vector<Call> calls;  // at least the last thousand
  // Answers by "class.method". Without one, a call returns an empty text. An answer may throw.
  static inline std::map<std::string, std::function<std::string(const Call&)>> answers;
  static std::string CallStatic(const std::string& className, const std::string& method,
                                std::vector<std::string> arguments, Proxy proxy = {});

  enum class Permission { Denied, Granted, DeniedForGood };
  static inline std::map<std::string, Permission> permissions;      // what the game holds now
  static inline Permission answerToRequests = Permission::Granted;  // what the player will answer
  static bool HasPermission(const std::string& name);
  // `answered` is called at the start of the next frame.
  static void RequestPermission(const std::string& name, std::function<void(Permission)> answered);

  static inline std::string albumFolder = "/sdcard/DCIM/Camera";
};

}  // namespace Mordane::Engine

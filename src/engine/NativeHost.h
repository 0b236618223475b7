#pragma once
#include <functional>
#include <map>
#include <string>
#include <vector>

namespace engine {

// The phone's operating system, as far as the game asks it. Here requests are recorded, and the host or a test sets the
// answers.
struct NativeHost {
  struct Call {
    std::string className, method;
    std::vector<std::string> arguments;
  };
  static inline std::vector<Call> calls;
  // Answers by "class.method"; a call without one answers with an empty text.
  static inline std::map<std::string, std::function<std::string(const std::vector<std::string>&)>> answers;
  static std::string CallStatic(const std::string& className, const std::string& method,
                                std::vector<std::string> arguments);

  enum class Permission { Denied, Granted, DeniedForGood };
  static inline std::map<std::string, Permission> permissions;      // what the game holds now
  static inline Permission answerToRequests = Permission::Granted;  // what the player will say
  static bool HasPermission(const std::string& name);
  // The answer comes inside the call.
  static void RequestPermission(const std::string& name, const std::function<void(Permission)>& answered);

  static inline std::string albumFolder = "/sdcard/DCIM/Camera";
};

}  // namespace engine

/*
 * Answers the game's system calls from tables that the host or a test fills.
 */
#include "engine/NativeHost.h"

namespace engine {

std::string NativeHost::CallStatic(const std::string& className, const std::string& method,
                                   std::vector<std::string> arguments) {
  // Recorded before the answer is looked up, so calls without an answer are listed too.
  calls.push_back({className, method, arguments});
  const auto answer = answers.find(className + "." + method);
  return answer == answers.end() ? "" : answer->second(arguments);
}

bool NativeHost::HasPermission(const std::string& name) {
  const auto found = permissions.find(name);
  return found != permissions.end() && found->second == Permission::Granted;
}

void NativeHost::RequestPermission(const std::string& name, const std::function<void(Permission)>& answered) {
  // Stored before the callback runs, so HasPermission already gives the new state inside it.
  answered(permissions[name] = answerToRequests);
}

}  // namespace engine

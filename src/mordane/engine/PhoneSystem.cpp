#include "mordane/engine/PhoneSystem.h"

#include "mordane/engine/tasks/MainThread.h"

namespace Mordane::Engine {

std::string PhoneSystem::CallStatic(const std::string& className, const std::string& method,
                                    std::vector<std::string> arguments, Proxy proxy) {
  constexpr int kept = 1000;
  if (calls.size() == 2 * kept) calls.erase(calls.begin(), calls.begin() + kept);
  const Call call = calls.emplace_back(className, method, std::move(arguments), std::move(proxy));
  const auto answer = answers.find(className + "." + method);
  return answer == answers.end() ? "" : std::function(answer->second)(call);
}

bool PhoneSystem::HasPermission(const std::string& name) {
  const auto found = permissions.find(name);
  return found != permissions.end() && found->second == Permission::Granted;
}

void PhoneSystem::RequestPermission(const std::string& name, std::function<void(Permission)> answered) {
  MainThread::Post([name, answered = std::move(answered)] { answered(permissions[name] = answerToRequests); });
}

}  // namespace Mordane::Engine

#pragma once
#include "mordane/engine/PhoneSystem.h"
#include "mordane/sdk/bridge/EngineBridge.h"

namespace Mordane {

// The native side of the bridge on a machine that is not a phone. The bridge uses it unless the host has set another.
// It answers from the ServiceSettings: "initSDK" returns their cloud back end, if they name one, and a login returns
// their account. Without an account, a login counts as cancelled. Other commands are only recorded in
// PhoneSystem::calls.
class HeadlessServices {
 public:
  static HeadlessServices& Get();
  HeadlessServices();
  ~HeadlessServices();

  // The replies to commands, by method. Tests may replace them. A command without one waits for Reply.
  std::map<std::string, std::function<Result(const Json& arguments)>> replies;
  // Answers all waiting commands of this method. They keep waiting, since a command such as "setCallback" gets many
  // replies.
  void Reply(const std::string& method, const Result& result) const;

 private:
  void Take(const PhoneSystem::Call& call);
  std::multimap<std::string, PhoneSystem::Proxy> waiting;
};

}  // namespace Mordane

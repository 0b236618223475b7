#pragma once
#include "engine/NativeHost.h"
#include "sdk/bridge/EngineBridge.h"

namespace Mordane {

// The native side of the bridge on a machine that is no phone; the bridge takes it when the host has set no other. It
// answers from the ServiceSettings: the start gives their cloud back end, if they name one, and a login their account.
// Without an account a login counts as cancelled. All other commands are only recorded, in NativeHost::calls.
class HeadlessServices {
 public:
  static HeadlessServices& Get();
  HeadlessServices();
  ~HeadlessServices();

  // The reply to a command, by its method; a test may put others here. A command without one waits for Reply.
  std::map<std::string, std::function<Result(const Json& arguments)>> replies;
  // Answers all commands of this method that wait, which go on waiting: "setCallback" hears each event of the feed.
  void Reply(const std::string& method, const Result& result) const;

 private:
  void Take(const NativeHost::Call& call);
  std::multimap<std::string, NativeHost::Proxy> waiting;
};

}  // namespace Mordane

#pragma once
#include <functional>
#include <map>

#include "engine/Log.h"

namespace engine {

// Who hears of something rare, in the order of their adding. A handler may add and remove handlers, itself too; its
// error is logged and the next one runs.
template <class... Args>
class Handlers {
 public:
  // The id, for Remove, is never 0.
  int Add(std::function<void(Args...)> handler) {
    handlers.emplace(++lastId, std::move(handler));
    return lastId;
  }
  void Remove(int id) { handlers.erase(id); }

  void Notify(const char* what, const Args&... args) const {
    for (const auto& [id, handler] : std::map(handlers))
      if (handlers.contains(id)) Guard(what, [&] { handler(args...); });
  }

 private:
  std::map<int, std::function<void(Args...)>> handlers;
  int lastId = 0;
};

}  // namespace engine

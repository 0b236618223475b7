#pragma once
#include <functional>
#include <map>

#include "mordane/engine/Log.h"

namespace Mordane::Engine {

// Handlers of a rare event, called in the order in which they were added. A handler may add and remove handlers,
// including itself. If it throws, the error is logged and the next one runs.
template <class... Args>
class Handlers {
 public:
  // Returns the id for Remove, never 0.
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

}  // namespace Mordane::Engine

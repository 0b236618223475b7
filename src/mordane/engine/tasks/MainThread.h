#pragma once
#include <functional>

namespace Mordane::Engine {

// Passes work from any thread to the main thread. It runs at the start of the next frame, in the order of posting.
struct MainThread {
  // The main thread may post too, if an answer must not come inside the call. If the work throws, the error is logged.
  static void Post(std::function<void()> work);
  static bool IsCurrent();

  // Called by World. Work that is posted meanwhile waits for the next frame.
  static void RunPosted();
  static void DropPosted();
};

}  // namespace Mordane::Engine

#pragma once
#include <functional>

namespace engine {

// The way from any thread to the game: what is posted runs at the start of the next frame, in the order of posting.
struct MainThread {
  // Also from the main thread, for an answer that must not come inside the call. An error of the work is logged.
  static void Post(std::function<void()> work);
  static bool IsCurrent();

  // For the frame. What is posted meanwhile waits for the next one.
  static void RunPosted();
  static void DropPosted();
};

}  // namespace engine

#pragma once
#include "mordane/resources/ResourceManager.h"

namespace Mordane {

// An effect from the pool that a cast, shot or buff shows without a timeline. The owner has to call Hide when it ends.
class HeldLook {
 public:
  // An empty path shows nothing.
  void Show(const std::string& path, const Vector3& position, const Vector3& forward) {
    Hide();
    if (path.empty()) return;
    look = ResourceUse(ResourceManager::GetResource(path));
    MoveTo(position);
    look->GetRootObject().SetForward(forward);
  }
  void MoveTo(const Vector3& position) {
    if (look) look->GetRootObject().SetPosition(position);
  }
  void Hide() {
    if (Resource* shown = std::exchange(look, {}).Get()) ResourceManager::RecycleResource(shown);
  }

 private:
  ResourceUse look;
};

}  // namespace Mordane

#pragma once

namespace engine {

// Second base class of the components that remember something of their use. A pool hands out their objects again and
// again, and each user gets them as new.
struct Reusable {
  // Forgets what the last user did. Called while the object is hidden.
  virtual void StartAnew() = 0;

 protected:
  ~Reusable() = default;
};

}  // namespace engine

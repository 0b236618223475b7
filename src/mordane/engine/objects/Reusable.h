#pragma once
#include <optional>
#include <tuple>

namespace Mordane::Engine {

// Second base class of the components that remember something of their use. A pool hands out their objects again and
// again, and each user gets them as new.
struct Reusable {
  // Forgets what the last user did. Called while the object is hidden: first when it was made, before anybody can
  // change it, then for each further user.
  virtual void StartAnew() = 0;

 protected:
  ~Reusable() = default;
};

// Fields of a reusable component as its template has them.
template <class... Fields>
class AuthoredFields {
 public:
  // The first call notes the fields, and each later one gives them back.
  void Restore(Fields&... fields) {
    if (noted)
      std::tie(fields...) = *noted;
    else
      noted.emplace(fields...);
  }

 private:
  std::optional<std::tuple<Fields...>> noted;
};

}  // namespace Mordane::Engine

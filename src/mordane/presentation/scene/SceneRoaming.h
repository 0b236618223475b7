#pragma once
#include "mordane/engine/physics/Navigation.h"
#include "mordane/foundation/Modules.h"

namespace Mordane::Engine {
class Animator;
}

namespace Mordane {

// For looking at a scene outside the game: the keys W, A, S and D walk a player through it, seen by a camera of its
// own.
class SceneRoaming final : public Component {
 public:
  void Start() override;
  void Update() override;

  Ref<SceneObject> Player;  // null: an empty object walks

 private:
  Ref<Animator> playerAnimator;
  Ref<PathAgent> playerAgent;
  bool isMoving = false;
};
DESCRIBE(SceneRoaming, Player)

}  // namespace Mordane

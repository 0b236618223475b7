#pragma once
#include "engine/SceneObject.h"

namespace engine {

// Plays the animation states of a model or an effect, which are told by the hashes of their names.
class Animator : public Component {
 public:
  void Play(int stateHash) { state = stateHash; }

  float speed = 1;
  int state = 0;  // the one that plays
};
DESCRIBE(Animator, speed)

}  // namespace engine

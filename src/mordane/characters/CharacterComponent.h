#pragma once
#include "mordane/characters/FightTypes.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

class Fighter;

// A part of a character, at most one of each CharacterComponentType.
//
// Awake runs inside the call that adds it, Start in the next CharacterManager::Update, and from then on Update in each
// frame.
class CharacterComponent : public Counted {
 public:
  const int componentType;
  Fighter& character;     // its owner, readable as long as the component is held
  bool isPaused = false;  // for the component to check: it is updated all the same
  bool isEnding = false;  // flagged for destruction: no more updates

  virtual void Awake() {}
  virtual void Start() {}
  virtual void OnEnable() {}
  virtual void OnDisable() {}
  virtual void Update() {}
  virtual void Pause() {}
  virtual void Resume() {}
  virtual void Destroy() {}
  // Called after Destroy, once nobody reads the component any more. Lets go of the scripts' functions and tables, which
  // may keep the component in turn.
  virtual void DropCallbacks() {}

 protected:
  CharacterComponent(int type, Fighter& owner);

 private:
  friend class Character;
  friend class CharacterManager;
  void End();  // calls Destroy, but only once

  bool hasEnded = false;
  const Ref<Fighter> heldOwner;
};
DESCRIBE_CLASS(CharacterComponent)

}  // namespace Mordane

#pragma once
#include "Mordane.h"
#include "characters/FightTypes.h"
#include "engine/BlockAllocated.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/World.h"
#include "engine/script/ScriptValue.h"

namespace Mordane {

class Character;
class AIComponent;
class AssetComponent;
class AttrComponent;
class Battle;
class Blackboard;
class BuffComponent;
class ColliderComponent;
class LuaComponent;
class MoveComponent;
class Resource;
class SkillComponent;

// A part of a character, at most one of each CharacterComponentType.
//
// Awake runs inside the call that adds it, Start in the next CharacterManager::Update, and from then on Update in each
// frame.
class CharacterComponent : public Counted {
 public:
  const int componentType;
  Character& character;   // its owner, readable as long as the component is held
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
  CharacterComponent(int type, Character& owner);

 private:
  friend class Character;
  friend class CharacterManager;
  void End();  // calls Destroy, but only once

  bool hasEnded = false;
  const Ref<Character> heldOwner;
};
DESCRIBE_CLASS(CharacterComponent)

// Holds a component that a fighter may lack. `->` and `*` only read, and then read T::None(), so readers need no check.
// Get returns the component for changes, or null.
template <class T>
struct ReadableRef : Ref<T> {
  using Ref<T>::Ref;
  const T* operator->() const { return &**this; }
  const T& operator*() const {
    const T* component = this->Get();
    return component ? *component : T::None();
  }
};

// One fighter: hero, follower, monster, trap or wall. It consists of character components, and stands on a scene object
// of its own. A fighter may be destroyed at any time, so scripts keep its CharacterID from frame to frame, not the
// fighter, and find it again with CharacterManager::GetCharacter.
class Character final : public Component, public BlockAllocated<Character> {
  // What every hit reads comes first, within two cache lines.
  Battle* battle = nullptr;
  LuaComponent* script = nullptr;  // its component LuaCharacter or null, set by FindScript

 public:
  int CharacterID = 0;  // 1, 2, 3, ... in the order of their creation; never used again. Other functions call it gid

  // The components of the common types, or null.
  ReadableRef<AttrComponent> attrComponent;  // a chest has none; a script may add it late
  Ref<ColliderComponent> collider;
  Ref<Blackboard> blackboard;
  Ref<SkillComponent> skillComponent;
  Ref<BuffComponent> buffComponent;
  Ref<AssetComponent> asset;
  Ref<AIComponent> ai;
  Ref<MoveComponent> move;

  int CharacterConfigID = 0;             // as given to CharacterManager::CreateCharacter
  int CharacterPerformanceConfigID = 0;  // row of table_performance; 0 for none
  int CharacterAttributeID = 0;          // row of table_battleattribute; 0 for none
  int CharacterCamp = 0;                 // a FightCampType
  int64_t CharacterType = 0;   // a CharacterType. The rules of the fight read AttrComponent::GetUnitType instead
  int CharacterState = 0;      // a CharacterStateType
  int CharacterSubState = 0;   // a CharacterStateType from 101 on, or 0
  int CharacterSubState2 = 0;  // only stored, for the scripts
  bool DontDestroy = false;    // CharacterManager::DestroyAllCharacters spares it

  ScriptValue GetScript() const;  // the table of its component LuaCharacter, or nil
  bool IsInBattle() const { return battle; }
  bool IsLeavingBattle() const { return isLeavingBattle; }

  // Adds a component by its CharacterComponentType. It starts in the next frame. Throws if the character has a started
  // one of this type, or if the type is LuaCharacter or unknown.
  CharacterComponent& AddCharacterComponent(int componentType);
  template <class T>
  T& AddCharacterComponent() {
    return static_cast<T&>(AddCharacterComponent(T::ComponentType));
  }
  // Adds a component that is a table of the scripts, see LuaComponent. The fight calls functions of the table of type
  // LuaCharacter (6), too.
  CharacterComponent& AddLuaComponent(int componentType, const ScriptValue& table);
  Blackboard& AddHeroBlackboard();                            // a HeroBlackboard, for the hero
  Blackboard& AddQuilbitBlackboard();                         // a QuilbitBlackboard, for a follower
  CharacterComponent* GetComponent(int componentType) const;  // also a component that has not started yet
  ScriptValue GetLuaComponent(int componentType) const;       // the table of that component, or null
  void DestroyCharacterComponent(int componentType);
  void DestroyCharacterComponent(CharacterComponent& component);

  Vector3 GetPosition() const { return GetSceneObject().GetPosition(); }
  void SetPosition(const Vector3& position) { GetSceneObject().SetPosition(position); }
  Vector3 GetForward() const { return GetSceneObject().GetForward(); }
  void SetForward(const Vector3& forward) { GetSceneObject().SetForward(forward); }  // a zero vector changes nothing
  Vector3 GetRight() const { return GetSceneObject().GetRight(); }
  void SetRight(const Vector3& right) { SetForward(Cross(right, Up)); }  // on the ground plane
  Quaternion GetRotation() const { return GetSceneObject().GetRotation(); }
  void SetRotation(const Quaternion& rotation) { GetSceneObject().SetRotation(rotation); }
  Vector3 GetEulerAngles() const { return GetSceneObject().GetEulerAngles(); }
  void SetEulerAngles(const Vector3& degrees) { GetSceneObject().SetEulerAngles(degrees); }
  Vector3 GetScale() const { return GetSceneObject().localScale; }
  void SetScale(const Vector3& scale) { GetSceneObject().localScale = scale; }
  // Puts the character somewhere else on the navigation mesh. It forgets where it was walking to.
  void WarpPosition(const Vector3& position);

  void Pause();  // pauses all its components
  void Resume();
  void Sleep() { SetEnabled(false); }  // no more updates; position, attributes and fight events still work
  void WakeUp() { SetEnabled(true); }

  // Looks. Without an AssetComponent these do nothing.

  void SetVisible(bool isVisible);                                    // shows or hides the model
  void PlayAnimation(int animationHash, int layer);                   // see AssetComponent::PlayAnimation
  void PlayAnimationImmediately(int nameHash);                        // inside the call, not at the next update
  void SetAnimationSpeed(float speed);                                // 1 is the normal speed
  void AttachEffect(Resource& effect, const std::string& pointName);  // to a mount point of the model
  void DetachEffect(Resource& effect);
  SceneObject& GetMountPoint(const std::string& pointName) const;  // the character's own object if it has no model

  void SwitchState(int id);                                  // sets CharacterState, and switches the AI to that state
  void SwitchSubState(int id) { CharacterSubState = id; }    // sets CharacterSubState
  void SwitchSubState2(int id) { CharacterSubState2 = id; }  // sets CharacterSubState2
  void SwitchToIdle();                                       // stands still, with the idle animation
  void SwitchToMove(bool isBack);  // plays the run animation, or the one for running backwards
  bool IsMoving() const;

  void SetMoveAreaMask(int areaMask);  // the areas of the navigation mesh where it may walk
  int GetMoveAreaMask() const { return moveAreaMask; }
  int GetFightAreaMask() const;  // the same areas; for heroes and followers those in which the hero stands

  // Called by the engine.
  static constexpr int UpdateOrder = UpdateOrders::Characters;
  void OnEnable() override;
  void OnDisable() override;
  void Update() override;
  void OnDestroy() override;

 private:
  friend class Battle;
  friend class CharacterManager;

  void EndComponents();  // ends all components, once
  void DropComponents();
  void FindScript();

  bool isLeavingBattle = false;
  size_t battlePlace = 0;   // in the battle's list of all fighters
  int battleCampIndex = 0;  // the battle's list that it is in, even if CharacterCamp has changed since
  int moveAreaMask = -1;
  bool hasEnded = false;
  std::vector<Ref<CharacterComponent>> components;     // those that started, in that order
  std::vector<Ref<CharacterComponent>> newComponents;  // those that wait for their start
};
DESCRIBE_CLASS(Character)

// Makes, finds and destroys characters, whether they are in the battle or not.
class CharacterManager {
 public:
  // Makes a character without components, in no battle. `configID` is a number of the scripts' own choice,
  // `characterCamp` a FightCampType and `characterType` a CharacterType.
  static Character& CreateCharacter(int configID, int characterCamp, int64_t characterType);
  static void DestroyCharacter(Character& character);  // leaves its battle first
  static void DestroyCharacter(int characterID);
  static void DestroyAllCharacters();               // all but those with DontDestroy
  static Character* GetCharacter(int characterID);  // null once it was destroyed

  static void ShowCharactersByType(int64_t mask);  // the models of all whose CharacterType is in the mask
  static void HideCharactersByType(int64_t mask);

  // Starts the components that were added since the last call. The library calls it in each frame.
  //
  // Also ends the flagged ones.
  static void Update();

  static Character* GetMainPlayer();  // the player's hero, set by the scripts
  static void SetMainPlayer(Character* character);
};
DESCRIBE_CLASS(CharacterManager)

}  // namespace Mordane

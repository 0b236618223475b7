#pragma once
#include "mordane/characters/CharacterComponent.h"

namespace Mordane {

// A component written in a script: each callback runs the table's function "awake", "start", "onEnable", "onDisable",
// "update", "pause", "resume" or "destroy", if it has one.
class LuaComponent final : public CharacterComponent {
 public:
  LuaComponent(int type, Fighter& owner, ScriptValue table)
      : CharacterComponent(type, owner), LuaObject(std::move(table)) {}
  ScriptValue LuaObject;

  void Awake() override { Call("awake"); }
  void Start() override { Call("start"); }
  void OnEnable() override { Call("onEnable"); }
  void OnDisable() override { Call("onDisable"); }
  void Update() override { Call("update"); }
  void Pause() override { Call("pause"); }
  void Resume() override { Call("resume"); }
  void Destroy() override { Call("destroy"); }
  void DropCallbacks() override { LuaObject = {}; }

 private:
  void Call(const char* method);
};
DESCRIBE_CLASS(LuaComponent)

}  // namespace Mordane

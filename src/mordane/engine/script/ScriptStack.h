#pragma once
#include "mordane/engine/Value.h"

struct lua_State;

namespace Mordane::Engine {

// A value on the stack of the scripts.
class StackInput final : public Input {
 public:
  StackInput(lua_State* state, int place) : lua(state), index(place) {}
  Kind GetKind() const override;
  bool Bool() const override;
  double Number() const override;
  std::string_view Text() const override;
  Counted* Object() const override;
  ScriptValue Script() const override;
  size_t CountElements() const override;
  void ForEachElement(FunctionRef<void(Input&)> use) const override;
  void ForEachField(FunctionRef<void(std::string_view name, Input&)> use) const override;
  bool UseField(const char* name, FunctionRef<void(Input&)> use) const override;

 private:
  lua_State* lua;
  int index;
};

// Pushes values onto the stack of the scripts.
class StackOutput final : public Output {
 public:
  explicit StackOutput(lua_State* state) : lua(state) {}
  void None() override;
  void Bool(bool value) override;
  void Number(double value) override;
  void Text(std::string_view value) override;
  void Object(Counted& value, const TypeInfo& type) override;
  void Script(const ScriptValue& value) override;
  void List(size_t count, FunctionRef<void(size_t index, Output&)> write) override;
  void Table(FunctionRef<void()> write) override;
  void Field(std::string_view name, FunctionRef<void(Output&)> write) override;
  void Entry(int64_t key, FunctionRef<void(Output&)> write) override;

 private:
  lua_State* lua;
};

}  // namespace Mordane::Engine

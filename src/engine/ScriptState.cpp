#include "engine/ScriptState.h"

namespace engine {

ScriptValue Input::Script() const { return {}; }
void Output::Script(const ScriptValue&) { None(); }

ScriptValue::ScriptValue(const ScriptValue& other) : reference(other.reference) {}
ScriptValue::~ScriptValue() = default;

}  // namespace engine

#pragma once
#include <string>
#include <string_view>

#include "engine/Describe.h"

namespace engine {

// Reads a JSON text into a described value. Errors name `file` and the place inside it.
void ReadJson(std::string_view text, const std::string& file, const ValueType& type, void* value);
// A new record of this type, or of the subclass that the text names in "type".
Ref<Counted> ReadJsonRecord(std::string_view text, const std::string& file, const TypeInfo& type);
std::string WriteJson(const ValueType& type, const void* value);

template <class T>
T FromJson(std::string_view text, const std::string& file) {
  T value{};
  ReadJson(text, file, ValueTypeOf<T>, &value);
  return value;
}
template <class T>
std::string ToJson(const T& value) {
  return WriteJson(ValueTypeOf<T>, &value);
}

}  // namespace engine

#pragma once
#include "mordane/engine/files/JsonValue.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Reads the fields of a parsed reply.
struct SafeDictionary {
  // T is int, int64_t, double, bool, std::string, a vector of texts, or Json for an object. A missing or null field
  // gives an empty T, and a number may be written as a text. A value of another kind throws a ValueError that names the
  // key.
  template <class T>
  static T GetValue(const Json& dictionary, std::string_view key);
};

}  // namespace Mordane

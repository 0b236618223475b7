#pragma once
#include <stdexcept>
#include <string>

namespace Mordane {

struct MissingArgument : std::invalid_argument {
  explicit MissingArgument(const std::string& name) : invalid_argument("missing argument: " + name) {}
};

// Returns the argument. Throws MissingArgument if it is an empty text, an empty list or null.
template <class T>
const T& Require(const T& argument, const char* name) {
  bool isMissing = false;
  if constexpr (requires { argument.empty(); })
    isMissing = argument.empty();
  else
    isMissing = !argument;
  if (isMissing) throw MissingArgument(name);
  return argument;
}

}  // namespace Mordane

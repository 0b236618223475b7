#pragma once
#include <stdexcept>
#include <string>

namespace Mordane {

struct MissingArgument : std::invalid_argument {
  explicit MissingArgument(const std::string& name) : invalid_argument("missing argument: " + name) {}
};

// Gives the argument back; throws MissingArgument for an empty text, list or pointer.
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

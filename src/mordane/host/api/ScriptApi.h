#pragma once
#include <string>

namespace Mordane {

// Returns what scripts can use: each class with its members, their types and their comments, one member a line. With a
// word, only the class of that name, and all classes and members that have the word in their names; then, unless it is
// the name of a class, those that have it in their comments.
std::string ListScriptApi(const std::string& word);

}  // namespace Mordane

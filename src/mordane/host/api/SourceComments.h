#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace Mordane {

// What the sources say about a class or a member that scripts see. The build collects it for `./play --api`.
struct SourceComment {
  std::string name;        // "Battle", "Battle.GetTime"
  std::string parameters;  // those of the C++ function, each with a word of its type: "Character who, int id"
  std::string text;        // empty if there is no comment
  std::string source;      // another member that the text comes from, if this one has none of its own
};

// Finds the comments of classes and their members in a header or source file: those above a declaration, and those
// beside it.
std::vector<SourceComment> ReadComments(std::string_view file);
// Fills in what members take from others, and leaves out what scripts can't see or what says nothing.
std::vector<SourceComment> JoinComments(std::vector<SourceComment> all);

}  // namespace Mordane

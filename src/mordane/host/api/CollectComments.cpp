#include <fstream>
#include <iostream>
#include <iterator>
#include <sstream>

#include "mordane/host/api/SourceComments.h"

using namespace Mordane;

static std::string Read(const std::string& path) {
  std::ifstream file(path);
  return {std::istreambuf_iterator<char>(file), {}};
}

// A step of the build: collect-comments OUTPUT < LIST writes what the listed sources say about the scripts' classes, as
// rows of a C++ table. An output that would stay the same is left alone, and nothing is compiled again.
int main(int, char** arguments) {
  std::vector<SourceComment> all;
  for (std::string path; std::getline(std::cin, path);) {
    const std::string text = Read(path);
    for (SourceComment& one : ReadComments(text)) all.push_back(std::move(one));
  }
  std::ostringstream rows;
  for (const auto& [name, parameters, text, source] : JoinComments(std::move(all)))
    rows << "{\"" << name << "\", \"" << parameters << "\", R\"~(" << text << ")~\"sv},\n";
  if (Read(arguments[1]) == rows.str()) return 0;
  std::ofstream output(arguments[1]);
  output << rows.str();
  return output.flush() ? 0 : 1;
}

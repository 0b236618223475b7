#pragma once
#include <string>

namespace Mordane {

// The folder of this project, which contains content/ and resources/.
std::string SourceFolder();

}  // namespace Mordane

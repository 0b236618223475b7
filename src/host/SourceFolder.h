#pragma once
#include <string>

// The folder of this project, which contains content/ and resources/.
std::string SourceFolder();

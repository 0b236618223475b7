#pragma once
#include <string>

// The folder of this project, in which content/ and resources/ stand.
std::string SourceFolder();

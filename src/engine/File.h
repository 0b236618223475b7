#pragma once
#include <string>
#include <string_view>

namespace engine {

// The whole file. Throws an error that names it.
std::string ReadFile(const std::string& path);
// Makes missing folders. The file is replaced at once when all is written: a failure, which throws, leaves the old one.
void WriteFile(const std::string& path, std::string_view bytes);

}  // namespace engine

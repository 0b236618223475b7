#pragma once
#include <filesystem>
#include <string>
#include <string_view>

namespace engine {

// The whole file. Throws an error that names it.
std::string ReadFile(const std::string& path);
enum class FileAccess { Usual, OwnerOnly };
// Makes missing folders. The file is replaced at once when all is written: a failure, which throws, leaves the old one.
void WriteFile(const std::string& path, std::string_view bytes, FileAccess access = FileAccess::Usual);

// An empty folder for a while: it goes with all its files.
class TemporaryFolder {
 public:
  TemporaryFolder();
  ~TemporaryFolder();
  TemporaryFolder(const TemporaryFolder&) = delete;

  std::string operator/(const std::string& name) const { return path / name; }
  std::string ToString() const { return path; }

 private:
  std::filesystem::path path;
};

}  // namespace engine

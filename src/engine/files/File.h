#pragma once
#include <filesystem>
#include <string>
#include <string_view>

namespace engine {

// Returns the whole file. Throws an error that names it.
std::string ReadFile(const std::string& path);
enum class FileAccess { Usual, OwnerOnly };
// Makes missing folders. Replaces the old file only when everything is written; a failure throws and leaves the old
// one.
void WriteFile(const std::string& path, std::string_view bytes, FileAccess access = FileAccess::Usual);

// An empty temporary folder. It is removed with all its files at the end of its scope.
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

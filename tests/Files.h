#pragma once
#include <filesystem>
#include <string>

// An empty folder for one test, removed with all its files.
class TemporaryFolder {
 public:
  TemporaryFolder() {
    std::string name = std::filesystem::temp_directory_path() / "mordane-XXXXXX";
    path = mkdtemp(name.data());
  }
  ~TemporaryFolder() { std::filesystem::remove_all(path); }
  TemporaryFolder(const TemporaryFolder&) = delete;

  std::string operator/(const std::string& name) const { return path / name; }
  std::string ToString() const { return path; }

 private:
  std::filesystem::path path;
};

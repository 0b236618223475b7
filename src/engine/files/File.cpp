#include "engine/files/File.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <fstream>
#include <system_error>

namespace engine {

namespace fs = std::filesystem;

std::string ReadFile(const std::string& path) {
  std::string bytes(fs::file_size(path), '\0');
  errno = 0;
  std::ifstream file(path, std::ios::binary);
  if (!file.read(bytes.data(), static_cast<std::streamsize>(bytes.size())))
    throw fs::filesystem_error("cannot read", path, std::error_code(errno ? errno : EIO, std::generic_category()));
  return bytes;
}

void WriteFile(const std::string& path, std::string_view bytes, FileAccess access) {
  if (const fs::path folder = fs::path(path).parent_path(); !folder.empty()) fs::create_directories(folder);
  const std::string beside = path + ".new";
  if (access == FileAccess::OwnerOnly) {  // before anything is written: whoever has opened a file can go on reading it
    fs::remove(beside);
    const int made = open(beside.c_str(), O_WRONLY | O_CREAT | O_EXCL, S_IRUSR | S_IWUSR);
    if (made < 0) throw fs::filesystem_error("cannot write", path, std::error_code(errno, std::generic_category()));
    close(made);
  }
  errno = 0;
  std::ofstream file(beside, std::ios::binary | std::ios::trunc);
  file.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
  file.close();
  std::error_code error(file ? 0 : errno ? errno : EIO, std::generic_category());
  if (!error) fs::rename(beside, path, error);
  if (!error) return;
  std::error_code ignored;
  fs::remove(beside, ignored);
  throw fs::filesystem_error("cannot write", path, error);
}

TemporaryFolder::TemporaryFolder() {
  std::string name = fs::temp_directory_path() / "mordane-XXXXXX";
  if (!mkdtemp(name.data()))
    throw fs::filesystem_error("cannot make a folder", name, std::error_code(errno, std::generic_category()));
  path = name;
}

TemporaryFolder::~TemporaryFolder() {
  std::error_code ignored;
  fs::remove_all(path, ignored);
}

}  // namespace engine

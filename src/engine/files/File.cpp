#include "engine/files/File.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <system_error>

namespace engine {

namespace fs = std::filesystem;

namespace {

[[noreturn]] void Fail(const char* what, const fs::path& path) {
  throw fs::filesystem_error(what, path, std::error_code(errno, std::generic_category()));
}

struct OpenFile {
  explicit OpenFile(int opened) : number(opened) {}
  ~OpenFile() {
    if (number >= 0) close(number);
  }
  OpenFile(const OpenFile&) = delete;
  const int number;
};

// Opens the file that will replace another one, and waits while another process writes it. What a killed process has
// left there is overwritten.
int OpenReplacement(const std::string& path, mode_t access) {
  for (;;) {
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, access);
    if (file < 0) return file;
    flock(file, LOCK_EX);
    struct stat locked, named;
    if (fstat(file, &locked) == 0 && stat(path.c_str(), &named) == 0 && locked.st_ino == named.st_ino) return file;
    close(file);  // the other process has finished this file and renamed it
  }
}

// Returns the file's folder, and above it each folder that gets a new one. These lists of names will change.
std::vector<fs::path> MakeFolders(const std::string& path) {
  std::vector<fs::path> changed = {fs::absolute(path).parent_path()};
  while (!fs::exists(changed.back())) changed.push_back(changed.back().parent_path());
  fs::create_directories(changed.front());
  return changed;
}

}  // namespace

std::string ReadFile(const std::string& path) {
  const OpenFile file(open(path.c_str(), O_RDONLY | O_CLOEXEC));
  struct stat found;
  if (file.number < 0 || fstat(file.number, &found) != 0) Fail("cannot read", path);
  std::string bytes(static_cast<size_t>(found.st_size), '\0');
  size_t size = 0;
  while (const ssize_t count = read(file.number, bytes.data() + size, bytes.size() - size)) {
    if (count < 0) Fail("cannot read", path);
    size += static_cast<size_t>(count);
  }
  bytes.resize(size);
  return bytes;
}

void FlushToDisk(const fs::path& path) {
  const OpenFile file(open(path.c_str(), O_RDONLY | O_CLOEXEC));
  // Some file systems can't flush a folder.
  if (file.number < 0 || (fsync(file.number) != 0 && errno != EINVAL)) Fail("cannot write", path);
}

void WriteFile(const std::string& path, std::string_view bytes, FileKind kind) {
  const std::vector<fs::path> changedFolders = MakeFolders(path);
  const std::string replacement = path + ".new";
  const OpenFile file(OpenReplacement(replacement, kind == FileKind::Secret ? S_IRUSR | S_IWUSR : 0666));
  if (file.number < 0) Fail("cannot write", path);
  try {
    if (ftruncate(file.number, 0) != 0) Fail("cannot write", path);
    while (!bytes.empty()) {
      const ssize_t count = write(file.number, bytes.data(), bytes.size());
      if (count < 0) Fail("cannot write", path);
      bytes.remove_prefix(static_cast<size_t>(count));
    }
    if (kind != FileKind::Renewable) FlushToDisk(replacement);
    if (std::rename(replacement.c_str(), path.c_str()) != 0) Fail("cannot write", path);
  } catch (const fs::filesystem_error&) {
    std::error_code ignored;
    fs::remove(replacement, ignored);
    throw;
  }
  if (kind != FileKind::Renewable)
    for (const fs::path& folder : changedFolders) FlushToDisk(folder);
}

std::unique_ptr<FolderLock> FolderLock::TryTake(const std::string& folder) {
  const int file = open(folder.c_str(), O_RDONLY | O_CLOEXEC);
  std::unique_ptr<FolderLock> lock(new FolderLock(file));
  const bool isTaken = file >= 0 && flock(file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
  return isTaken ? nullptr : std::move(lock);
}

FolderLock::~FolderLock() {
  if (file >= 0) close(file);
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

#pragma once
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

namespace Mordane::Engine {

// Returns the whole file. Throws an error that names it.
std::string ReadFile(const std::string& path);

enum class FileKind {
  Renewable,  // can be made or fetched again
  Kept,       // the player would miss it: it is on the disk when WriteFile returns, even if the power fails then
  Secret,     // is kept, too, and only its owner may read it
};
// Makes missing folders. Replaces the old file only when everything is written; a failure throws and leaves the old
// one. Processes that write the same file wait for each other.
void WriteFile(const std::string& path, std::string_view bytes, FileKind kind = FileKind::Renewable);
// WriteFile writes to a file whose name has this ending, and renames it at last. No other file may be called so.
constexpr std::string_view UnfinishedEnding = "~unfinished";

// Brings a file, or the list of names in a folder, to the disk. Otherwise a power cut may leave a new name without its
// bytes.
void FlushToDisk(const std::filesystem::path& path);
// Brings a folder with all its files to the disk. This also waits for what others have written there, but takes a
// second where thousands of files, one by one, take minutes.
void FlushAllToDisk(const std::filesystem::path& folder);

// Lets one process at a time work in a folder. However a process ends, its locks end, too.
class FolderLock {
 public:
  // Returns null while another lock of this folder exists. A folder that can't be locked counts as free.
  static std::unique_ptr<FolderLock> TryTake(const std::string& folder);
  ~FolderLock();
  FolderLock(const FolderLock&) = delete;

 private:
  explicit FolderLock(int openFile) : file(openFile) {}
  const int file;
};

// An empty temporary folder. It is removed with all its files at the end of its scope. If its process is killed, the
// next TemporaryFolder of the same user removes it.
class TemporaryFolder {
 public:
  TemporaryFolder();
  ~TemporaryFolder();
  TemporaryFolder(const TemporaryFolder&) = delete;

  std::string operator/(const std::string& name) const { return path / name; }
  std::string ToString() const { return path; }

 private:
  std::filesystem::path path;
  std::unique_ptr<FolderLock> lock;  // tells others that the folder is in use
};

}  // namespace Mordane::Engine

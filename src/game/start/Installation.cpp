#include "start/Installation.h"

#include <fcntl.h>
#include <unistd.h>

#include "engine/Log.h"
#include "engine/files/File.h"
#include "resources/PathHelper.h"
#include "resources/ZipUtility.h"

namespace Mordane {

namespace fs = std::filesystem;

namespace {

constexpr const char *KeptFolder = "local", *WorkFolder = ".hotfix";
constexpr const char* VersionFile = Installation::VersionFile;

fs::path Live() { return PathHelper::GetAssetsPersistentUrl(); }
fs::path Unpacked() { return Live() / WorkFolder / "unpacked"; }
fs::path Accepted() { return Live() / WorkFolder / "accepted"; }

std::optional<Version> ReadVersion(const fs::path& folder) { return Version::Parse(ReadFile(folder / VersionFile)); }

// Returns the paths of all files and folders, relative to `folder`.
std::vector<fs::path> ListAll(const fs::path& folder) {
  std::vector<fs::path> names;
  for (const auto& entry : fs::recursive_directory_iterator(folder))
    names.push_back(entry.path().lexically_relative(folder));
  return names;
}

// Writes the bytes to the disk. Otherwise, if the power fails, the disk may have a rename but not yet the bytes.
void Flush(const fs::path& path) {
  const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  const int error = file < 0 || fsync(file) != 0 ? errno : 0;
  if (file >= 0) close(file);
  if (error != 0 && error != EINVAL) throw fs::filesystem_error("cannot write", path, {error, std::generic_category()});
}

void MoveAcceptedIntoPlace() {
  if (fs::exists(Accepted()))
    for (const fs::path& name : ListAll(Accepted()))
      if (!fs::is_directory(Accepted() / name)) fs::rename(Accepted() / name, Live() / name);
  fs::remove_all(Live() / WorkFolder);
}

// Deletes the version file last: as long as it exists, the next start deletes the rest.
void DeleteHotFixes() {
  for (const fs::path& entry : std::vector<fs::path>(fs::directory_iterator(Live()), {})) {
    const bool isKept = entry.filename() == KeptFolder && fs::is_directory(entry);
    if (!isKept && entry.filename() != VersionFile) fs::remove_all(entry);
  }
  fs::remove(Live() / VersionFile);
}

// Checks everything before the first file is written, since files of a refused archive would be installed with the next
// one.
void CheckArchive(std::string_view bytes) {
  if (bytes.empty()) throw ZipError("it is empty");
  const ZipReader archive(bytes);
  for (size_t i = 0; i < archive.GetEntries().size(); ++i) {
    const std::string content = archive.Read(i);
    const fs::path name = fs::path(archive.GetEntries()[i].name).lexically_normal();
    const fs::path top = name.empty() ? name : *name.begin();
    if (top == WorkFolder || (top == VersionFile && name != top)) throw ZipError("it holds " + name.string());
    if (name == VersionFile && !Version::Parse(content))
      throw ZipError(fmt::format("its {} holds no version", VersionFile));
  }
}

}  // namespace

Version Installation::Open() {
  const auto packaged = ReadVersion(PathHelper::GetAssetsUrl());
  if (!packaged) throw std::runtime_error(fmt::format("the game's {} holds no version", VersionFile));
  MoveAcceptedIntoPlace();
  if (!fs::exists(Live() / VersionFile)) return *packaged;
  const auto installed = ReadVersion(Live());
  if (installed && *installed >= *packaged) return *installed;
  DeleteHotFixes();
  return *packaged;
}

bool Installation::Unpack(std::string_view archive) {
  CheckArchive(archive);
  return ZipUtility::UnzipBytes(archive, Unpacked());
}

void Installation::Install(const Version& replaced) {
  if (fs::exists(Unpacked())) {
    if (!fs::exists(Unpacked() / VersionFile)) {
      LogWarning(fmt::format("the hot fix brings no {}: the next start will fetch it again", VersionFile));
      WriteFile(Unpacked() / VersionFile, replaced.ToString());  // so that a newer program deletes these files
    }
    // Anything that could keep a file from its place must fail here, while the old version is still complete.
    for (const fs::path& name : ListAll(Unpacked())) {
      if (fs::is_directory(Unpacked() / name))
        fs::create_directories(Live() / name);
      else if (fs::is_directory(Live() / name))
        throw fs::filesystem_error("cannot write", Live() / name, std::make_error_code(std::errc::is_a_directory));
      Flush(Unpacked() / name);
    }
    Flush(Unpacked());
    fs::rename(Unpacked(), Accepted());
    Flush(Accepted().parent_path());
  }
  MoveAcceptedIntoPlace();
}

}  // namespace Mordane

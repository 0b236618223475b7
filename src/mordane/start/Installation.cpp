#include "mordane/start/Installation.h"

#include <iomanip>
#include <sstream>

#include "mordane/engine/Log.h"
#include "mordane/resources/PathHelper.h"
#include "mordane/resources/ZipUtility.h"

namespace Mordane {

namespace fs = std::filesystem;

namespace {

constexpr const char *KeptFolder = "local", *WorkFolder = ".hotfix", *SizesFile = ".installed-sizes";
constexpr const char* VersionFile = Installation::VersionFile;

fs::path Live() { return PathHelper::GetAssetsPersistentUrl(); }
fs::path Unpacked() { return Live() / WorkFolder / "unpacked"; }
fs::path Accepted() { return Live() / WorkFolder / "accepted"; }

std::optional<Version> ReadVersion(const fs::path& folder) { return Version::Parse(ReadFile(folder / VersionFile)); }

// Moves a file or folder to its place. What has this place is replaced, but a folder that is there already keeps the
// files that the new one lacks. A new folder is moved as a whole, so that even a full disk takes it.
void Move(const fs::path& from, const fs::path& to) {
  const bool isFolder = fs::is_directory(from), replacesFolder = fs::is_directory(to);
  if (isFolder && replacesFolder) {
    for (const fs::path& entry : std::vector<fs::path>(fs::directory_iterator(from), {}))
      Move(entry, to / entry.filename());
    return;
  }
  if (isFolder || replacesFolder) fs::remove_all(to);
  fs::rename(from, to);
}

// Notes the size of each installed file.
void NoteSizes() {
  std::ostringstream sizes;
  for (fs::recursive_directory_iterator entry(Live()), end; entry != end; ++entry) {
    const std::string name = entry->path().lexically_relative(Live());
    if (name == KeptFolder || entry->path().filename().string().starts_with('.'))  // file managers change theirs
      entry.disable_recursion_pending();
    else if (entry->is_regular_file())
      sizes << std::to_string(entry->file_size()) << ' ' << std::quoted(name) << '\n';  // plain digits in any locale
  }
  WriteFile(Live() / SizesFile, sizes.str(), FileKind::Kept);
}

// Returns false if an installed file was cut short or deleted: disks fail, and some programs "clean" phones.
bool AreFilesWhole() {
  if (!fs::exists(Live() / SizesFile)) return true;
  std::istringstream sizes(ReadFile(Live() / SizesFile));
  uintmax_t size = 0;
  std::error_code isMissing;
  for (std::string name; sizes >> size >> std::quoted(name);)
    if (fs::file_size(Live() / name, isMissing) != size) return false;
  return true;
}

void MoveAcceptedIntoPlace() {
  std::error_code ignored;  // what is left does no harm, and a read-only disk keeps it
  if (fs::exists(Accepted())) {
    fs::remove(Live() / SizesFile, ignored);
    Move(Accepted(), Live());
    try {
      NoteSizes();
    } catch (const std::exception& error) {
      LogWarning(std::string("damage to the hot fix is not noticed yet: ") + error.what());
      return;  // the accepted folder stays, so that the next start tries again
    }
  }
  fs::remove_all(Live() / WorkFolder, ignored);
}

// Deletes the version file and the sizes last: as long as one exists, the next start deletes the rest. A new program
// begins without the login and other files of the old one, whose names begin with a point.
void DeleteHotFixes(bool isNewProgram) {
  for (const fs::path& entry : std::vector<fs::path>(fs::directory_iterator(Live()), {})) {
    const std::string name = entry.filename();
    const bool isKept = (name == KeptFolder && fs::is_directory(entry)) || (name.starts_with('.') && !isNewProgram);
    if (!isKept && name != VersionFile && name != SizesFile) fs::remove_all(entry);
  }
  fs::remove(Live() / VersionFile);
  fs::remove(Live() / SizesFile);
}

// A hot fix brings content. What belongs to the player ("local") or to the program (names with a point) is refused, in
// capitals, too: some phones take them for the same names.
void CheckNames(const ZipReader& archive) {
  for (const ZipEntry& entry : archive.GetEntries()) {
    const fs::path name = fs::path(entry.name).lexically_normal();
    const std::string top = name.empty() ? "" : PathHelper::FormatResourcePath(*name.begin());
    const bool isHidden = top.starts_with('.') && top != "." && top != "..";
    if (isHidden || top == KeptFolder || (top == VersionFile && name != VersionFile))
      throw ZipError("it holds " + name.string());
  }
}

void CheckVersion(const fs::path& folder, const Version& target) {
  if (!fs::exists(folder / VersionFile)) return;
  const auto version = ReadVersion(folder);
  if (!version) throw ZipError(fmt::format("its {} holds no version", VersionFile));
  // The addresses on the server have these numbers: with others, the device would find no later hot fix.
  if (PathHelper::VersionToFormatString(*version) != PathHelper::VersionToFormatString(target))
    throw ZipError(fmt::format("it brings version {}, not {}", version->ToString(), target.ToString()));
}

// Whether no disk would take such a file, however much room it had.
bool IsNameRefused(const std::error_code& error) {
  using enum std::errc;
  return std::ranges::any_of(std::array{filename_too_long, invalid_argument, illegal_byte_sequence, not_a_directory,
                                        is_a_directory, file_exists},
                             [&](std::errc refusal) { return error == refusal; });
}

}  // namespace

std::unique_ptr<FolderLock> Installation::TryLock() {
  std::error_code ignored;  // a read-only disk takes no installation anyway
  fs::create_directories(Live(), ignored);
  return FolderLock::TryTake(Live());
}

Version Installation::Open() {
  const auto packaged = ReadVersion(PathHelper::GetAssetsUrl());
  if (!packaged) throw std::runtime_error(fmt::format("the game's {} holds no version", VersionFile));
  MoveAcceptedIntoPlace();
  const bool hasVersion = fs::exists(Live() / VersionFile);
  if (!hasVersion && !fs::exists(Live() / SizesFile)) return *packaged;
  const auto installed = hasVersion ? ReadVersion(Live()) : std::nullopt;
  const bool isNewProgram = installed && *installed < *packaged;
  if (installed && !isNewProgram && AreFilesWhole()) return *installed;
  DeleteHotFixes(isNewProgram);
  return *packaged;
}

void Installation::Begin() { fs::remove_all(Live() / WorkFolder); }

bool Installation::Unpack(std::string_view archive, const Version& target) {
  if (archive.empty()) throw ZipError("it is empty");
  const ZipReader reader(archive);
  constexpr size_t mostFiles = 50'000;  // since all are unpacked in one frame
  if (reader.GetEntries().size() > mostFiles) throw ZipError(fmt::format("it holds more than {} files", mostFiles));
  CheckNames(reader);
  const fs::path folder = Live() / WorkFolder / "archive";  // joins the others once all of it is good
  try {
    fs::remove_all(folder);
    ZipUtility::Extract(reader, folder);
    CheckVersion(folder, target);
    Move(folder, Unpacked());
    return true;
  } catch (const fs::filesystem_error& error) {
    if (IsNameRefused(error.code())) throw;
    LogWarning(std::string("the hot fix can't be written yet: ") + error.what());
    return false;
  }
}

void Installation::Install(const Version& replaced) {
  if (fs::exists(Unpacked())) {
    if (!fs::exists(Unpacked() / VersionFile)) {
      LogWarning(fmt::format("the hot fix brings no {}: the next start will fetch it again", VersionFile));
      WriteFile(Unpacked() / VersionFile, replaced.ToString());  // so that a newer program deletes these files
    }
    FlushAllToDisk(Unpacked());
    fs::rename(Unpacked(), Accepted());
    FlushToDisk(Accepted().parent_path());
  }
  MoveAcceptedIntoPlace();
}

}  // namespace Mordane

#pragma once
#include "mordane/engine/files/File.h"
#include "mordane/foundation/Version.h"

namespace Mordane {

// The content on the device: the packaged files, and over them the files that hot fixes put into the persistent folder.
// Whenever the process ends, the next Open finds one complete version. A hot fix is unpacked into a folder of its own
// and accepted by a single rename. Only then are its files moved into place; Open moves those that are left. A failure
// throws, and the step may be tried again.
struct Installation {
  static constexpr const char* VersionFile = "version.txt";

  // Two games may share one persistent folder, but only who holds this lock may open it and install. Returns null while
  // another game does.
  static std::unique_ptr<FolderLock> TryLock();

  // Prepares the persistent folder, and returns the version of the content. If the hot fixes are damaged, deletes them.
  // If they are older than the program, deletes everything in that folder except "local".
  static Version Open();

  // The steps of a hot fix to the version `target`. Begin deletes what an unfinished one has left. Unpack throws an
  // error for an archive that can't be installed, and keeps nothing of it; it logs the cause and returns false if the
  // disk takes no files.
  static void Begin();
  static bool Unpack(std::string_view archive, const Version& target);
  static void Install(const Version& replaced);
};

}  // namespace Mordane

#pragma once
#include "foundation/Version.h"

namespace Mordane {

// The content on the device: the packaged files, and over them the files that hot fixes put into the persistent folder.
// Whenever the process ends, the next Open finds one complete version. A hot fix is unpacked into a folder of its own
// and accepted by a single rename. Only then are its files moved into place; Open moves those that are left. A failure
// throws, and the step may be tried again.
struct Installation {
  static constexpr const char* VersionFile = "version.txt";

  // Prepares the persistent folder, and returns the version of the content. If the hot fixes are older than the
  // program, deletes everything in that folder except "local".
  static Version Open();

  // The steps of a hot fix. Unpack throws a ZipError for a damaged archive; it logs the cause and returns false if the
  // files can't be written.
  static bool Unpack(std::string_view archive);
  static void Install(const Version& replaced);
};

}  // namespace Mordane

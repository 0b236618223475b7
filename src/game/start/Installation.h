#pragma once
#include "foundation/Version.h"

namespace Mordane {

// The content on the device: what came with the program, and over it what hot fixes put into the persistent folder.
// Wherever the process ends, the next Open finds one version, whole. A hot fix is unpacked aside, where nothing looks;
// one rename makes it count; only then do its files move into place, and Open moves what is left of them.
// A failure throws, and the step may be tried again.
struct Installation {
  static constexpr const char* VersionFile = "version.txt";

  // Makes the persistent folder fit for use, and tells its version. Hot fixes older than the program itself are
  // deleted, and with them everything else there but the folder "local".
  static Version Open();

  // The steps of a hot fix. Unpack throws a ZipError for a damaged archive; it is false, with the cause in the log,
  // when the files can't be written.
  static bool Unpack(std::string_view archive);
  static void Install(const Version& replaced);
};

}  // namespace Mordane

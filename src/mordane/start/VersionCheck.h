#pragma once
#include "mordane/engine/tasks/Task.h"
#include "mordane/foundation/Version.h"

// The communication with the resource server. Any failure (no reply, a login page instead of a version, a damaged
// archive, a full disk) is logged in one line and tried again every half second, behind the connecting window.
namespace Mordane {

enum class UpdateKind {
  None,
  Hot,   // new content, which a hot fix brings
  Cold,  // a new program, from the store
};
UpdateKind DecideUpdate(const Version& local, const Version& remote);

Task<Version> FetchRemoteVersion();
// Fetches the archives that lead from one version to the other and installs them, all or none. The hot-fix window shows
// the progress.
Task<> InstallHotFix(Version local, Version remote);

}  // namespace Mordane

#include "mordane/host/SourceFolder.h"

namespace Mordane {

std::string SourceFolder() { return SOURCE_FOLDER; }

}  // namespace Mordane

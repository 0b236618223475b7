#include "host/SourceFolder.h"

std::string SourceFolder() { return SOURCE_FOLDER; }

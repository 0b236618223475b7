#pragma once
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Finds the scripts by module name, through the index that the packer put beside them.
class MordaneLuaFileUtils {
 public:
  MordaneLuaFileUtils();

  // Returns the text of a script, or nullopt if the index lacks it. Of a dotted name only the last part counts:
  // "common.util" is the module "util".
  std::optional<std::string> ReadFile(std::string_view fileName) const;

 private:
  std::unordered_map<std::string, std::string> luaFilePaths;  // module name to path below the script folder
};

}  // namespace Mordane

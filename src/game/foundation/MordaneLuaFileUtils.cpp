#include "foundation/MordaneLuaFileUtils.h"

#include <sstream>

#include "resources/BuildRules.h"
#include "resources/PathHelper.h"

namespace Mordane {

static std::string AssetPath(const std::string& path) {
  return PathHelper::LuaEncryptedRelPath + path + PathHelper::TextEncryptedExtension;
}

MordaneLuaFileUtils::MordaneLuaFileUtils() {
  const std::string index = AssetPath("lua_files");
  const BuildRule* rule = BuildRuleManager::MatchRule(index);
  if (!rule) throw BuildRuleException("no build rule covers the scripts: " + index);
  scripts = Bundle::Open(PathHelper::FindFile(rule->GetBundleName(index)));

  std::istringstream lines(ReadAsset("lua_files").value_or(""));
  for (std::string line; std::getline(lines, line);)
    if (const size_t colon = line.find(':'); colon != line.npos)
      luaFilePaths.try_emplace(line.substr(0, colon), line.substr(colon + 1));
}

std::optional<std::string> MordaneLuaFileUtils::ReadFile(std::string_view fileName) const {
  if (fileName.ends_with(".lua")) fileName.remove_suffix(4);
  fileName.remove_prefix(fileName.rfind('.') + 1);  // nothing without a point
  const auto found = luaFilePaths.find(std::string(fileName));
  return found == luaFilePaths.end() ? std::nullopt : ReadAsset(found->second);
}

std::optional<std::string> MordaneLuaFileUtils::ReadAsset(const std::string& path) const {
  const Ref<TextAsset> asset = scripts->Load<TextAsset>(AssetPath(path));
  return asset ? std::optional(asset->bytes) : std::nullopt;
}

}  // namespace Mordane

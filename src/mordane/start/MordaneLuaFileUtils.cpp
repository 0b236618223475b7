#include "mordane/start/MordaneLuaFileUtils.h"

#include <sstream>

#include "mordane/resources/LoadManager.h"
#include "mordane/resources/PathHelper.h"
#include "mordane/resources/ResourceManager.h"

namespace Mordane {

// Returns the text of an asset, and releases the asset at once.
static std::optional<std::string> ReadAsset(const std::string& name) {
  const std::string path = PathHelper::LuaEncryptedRelPath + name + PathHelper::TextEncryptedExtension;
  auto& loader = ResourceManager::GetLoader();
  const auto [id, asset] = loader.LoadNow<TextAsset>(path);
  loader.Unload(id);
  if (asset) return asset->bytes;
  // Another request may be loading the asset over several frames, for which a script can't wait.
  const Corvane::AssetBundleCache* bundle = Corvane::LoadManager::GetInstance().FindBundle(path);
  if (!bundle) return std::nullopt;
  const Ref<TextAsset> own = Bundle::Open(bundle->file)->Load<TextAsset>(path);
  return own ? std::optional(own->bytes) : std::nullopt;
}

MordaneLuaFileUtils::MordaneLuaFileUtils() {
  std::istringstream lines(ReadAsset("lua_files").value_or(""));
  for (std::string line; std::getline(lines, line);)
    if (const size_t colon = line.find(':'); colon != line.npos)
      luaFilePaths.try_emplace(line.substr(0, colon), line.substr(colon + 1));
}

std::optional<std::string> MordaneLuaFileUtils::ReadFile(std::string_view fileName) const {
  if (fileName.ends_with(".lua")) fileName.remove_suffix(4);
  fileName.remove_prefix(fileName.rfind('.') + 1);  // removes nothing if there is no point
  const auto found = luaFilePaths.find(std::string(fileName));
  return found == luaFilePaths.end() ? std::nullopt : ReadAsset(found->second);
}

}  // namespace Mordane

/*
 * Builds path and address strings from two sources: the folders that Application holds, and one
 * row of the server table together with the platform folder and version numbers. Nearly everything
 * is pure text work; FindFile alone looks at the disk. The two update addresses both start from
 * GetResourceServerPath, so they follow GameConfig::ServerIdx at the moment of the call.
 */
#include "mordane/resources/PathHelper.h"

#include <filesystem>

#include "mordane/engine/Application.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/Strings.h"
#include "mordane/engine/files/File.h"
#include "mordane/foundation/GameConfig.h"

namespace Mordane {

namespace {

bool IsNameCharacter(char c) { return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '_'; }

}  // namespace

std::array<ResourceServer, 6> PathHelper::resourceServers{{
    {0, "https://intranet.invalid", "/", "连接内网"},
    {2, "https://test.invalid", "/down_test/", "连接外网测试服"},
    {3, "https://intranet.invalid", "/down_test/", "连接内网测试服"},
    {4, "https://overseas.invalid", "/down/", "连接海外正式服"},
    {5, "https://overseas-test.invalid", "/down_test/", "连接海外测试服"},
    {1, "https://resources.invalid", "/down/", "连接外网"},
}};

std::string PathHelper::GetDataPath() { return Application::dataFolder; }
std::string PathHelper::GetAssetsUrl() { return Application::packagedFolder + "/assetpack/"; }
std::string PathHelper::GetAssetsPersistentUrl() { return Application::persistentFolder + "/"; }

std::string PathHelper::FindFile(const std::string& name) {
  const std::string downloaded = GetAssetsPersistentUrl() + name;
  // With an error code, exists() reports a failure as false instead of throwing, so a name it
  // can't check yields the packaged path. That path is returned unchecked and may lead to no file.
  std::error_code ignored;  // scripts may ask for any name
  return std::filesystem::exists(downloaded, ignored) ? downloaded : GetAssetsUrl() + name;
}

std::string PathHelper::Combine(const std::string& path1, const std::string& path2) {
  return path1.ends_with('/') || path2.starts_with('/') ? path1 + path2 : path1 + "/" + path2;
}

std::string PathHelper::GetDirectoryName(const std::string& path) { return path.substr(0, path.rfind('/')); }

std::string PathHelper::AppendExtension(const std::string& filePath, const std::string& extension) {
  return filePath + extension;
}

std::string PathHelper::ReplaceExtension(const std::string& filePath, const std::string& extension) {
  // Looking for both signs at once keeps dots in folder names apart from extensions: "a/b.png"
  // becomes "a/b.txt", but in "a.b/c" the last mark is the "/", so the result is "a.b/c.txt". The
  // new extension must bring its own dot.
  const size_t mark = filePath.find_last_of("./");
  return (mark != filePath.npos && filePath[mark] == '.' ? filePath.substr(0, mark) : filePath) + extension;
}

std::string PathHelper::GetAbsolutePath(const std::string& relativePath) {
  // 6 is the length of "Assets". The "/" behind it stays and joins the rest to the data folder.
  if (relativePath.starts_with("Assets")) return GetDataPath() + relativePath.substr(6);
  return GetDataPath() + (relativePath.starts_with('/') ? "" : "/") + relativePath;
}

std::string PathHelper::GetRelativePath(const std::string& absolutePath, bool startWithAssets) {
  if (!startWithAssets) return Remove(absolutePath, GetDataPathWithSeparator());
  return absolutePath.starts_with(GetDataPath()) ? "Assets" + absolutePath.substr(GetDataPath().size()) : absolutePath;
}

std::string PathHelper::FormatResourcePath(const std::string& path) { return ToLower(path); }

std::string PathHelper::Remove(std::string path, std::string_view part) {
  // An empty part would be found again at the same place forever, since erasing it shortens
  // nothing.
  if (part.empty()) return path;
  for (size_t found = path.find(part); found != path.npos; found = path.find(part, found))
    path.erase(found, part.size());
  return path;
}

std::optional<std::string> PathHelper::FindInside(const std::string& folder, const std::string& name) {
  // Normalizing resolves inner steps, so "a/../b" becomes "b" and a ".." that leads outside can
  // remain only at the front. This works on the text alone; links on the disk are not followed.
  const auto inner = std::filesystem::path(name).lexically_normal();
  if (inner.empty() || inner.is_absolute() || inner == "." || *inner.begin() == "..") return {};
  for (const auto& part : inner)
    if (part.native().ends_with(UnfinishedEnding)) return {};
  return (std::filesystem::path(folder) / inner).string();
}

bool PathHelper::IsCorrect(std::string_view path) {
  return std::none_of(path.begin(), path.end(), [](char c) { return c == ' ' || (c >= 'A' && c <= 'Z'); });
}
bool PathHelper::IsCorrectResourceName(std::string_view name) {
  return std::any_of(name.begin(), name.end(), IsNameCharacter);
}
bool PathHelper::IsCorrectModelName(std::string_view name) { return !name.empty() && IsNameCharacter(name.front()); }

std::string PathHelper::GetResourceServerPath() {
  // The search leaves out the last row and returns its position if nothing matches, so the result
  // can always be read: 3 finds the third row, while 1 and 9 both end at the last. Keep the
  // fallback row there.
  auto server = std::find_if(resourceServers.begin(), resourceServers.end() - 1,
                             [](const ResourceServer& row) { return row.index == GameConfig::ServerIdx; });
  LogInformation(server->message);
  return server->address + server->folder;
}

std::string PathHelper::VersionToFormatString(const Version& version) {
  return fmt::format("{}_{}_{}", version.Major, version.Minor, version.Build);
}

std::string PathHelper::HotFixPatchCountPath(const Version& localVersion, const Version& remoteVersion) {
  return fmt::format("{}{}AssetBundles_HotFix/{}/{}/info.txt", GetResourceServerPath(), PlatformPath,
                     VersionToFormatString(remoteVersion), VersionToFormatString(localVersion));
}

// From 1.2.3 to 1.2.5, archive 1 is "AssetBundles_HotFix/1_2_5/1_2_3/1_2_3_1.zip" below the
// platform folder: the target version comes first, then the local one twice.
std::string PathHelper::ResourceHotFixServerPath(const Version& localVersion, const Version& remoteVersion, int idx) {
  const std::string local = VersionToFormatString(localVersion);
  return fmt::format("{}{}AssetBundles_HotFix/{}/{}/{}_{}.zip", GetResourceServerPath(), PlatformPath,
                     VersionToFormatString(remoteVersion), local, local, idx);
}

}  // namespace Mordane

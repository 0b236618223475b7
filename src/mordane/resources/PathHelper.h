#pragma once
#include <array>

#include "mordane/foundation/Version.h"

namespace Mordane {

// A server with content updates.
struct ResourceServer {
  int index;            // see GameConfig::ServerIdx
  std::string address;  // without a "/" at its end
  const char* folder;
  const char* message;  // logged whenever the server is chosen
};

// Where bundles, scripts and updates are, on the device and on the resource server.
struct PathHelper {
  static constexpr const char* AbExtension = ".orbel3d";
  static constexpr const char* LuaExtension = ".lua";
  static constexpr const char* TextExtension = ".txt";
  static constexpr const char* PbExtension = ".pb";
  static constexpr const char* TextEncryptedExtension = ".bytes";
  static constexpr const char* SceneExtension = ".scene";
  static constexpr char AltDirectorySeparatorChar = '/';

  // Prefixes of asset paths.
  static constexpr const char* LuaEncryptedRelPath = "assets/res/luascripts_encrypted/";
  static constexpr const char* TableConfigEncryptedRelPath = "assets/res/tableconfigs_encrypted/";
  // The same folders in the project, for tools.
  static std::string GetDataPath();
  static std::string GetDataPathWithSeparator() { return GetDataPath() + "/"; }
  static std::string GetLuaEncryptedPath() { return GetDataPath() + "/res/luascripts_encrypted"; }
  static std::string GetTableConfigPath() { return GetDataPath() + "/res/tableconfigs"; }
  static std::string GetTableConfigEncryptedPath() { return GetDataPath() + "/res/tableconfigs_encrypted"; }

  static std::string GetAssetsUrl();            // bundles that came with the program
  static std::string GetAssetsPersistentUrl();  // downloaded ones, which take precedence
  // Returns the path of a bundle or another file in these two folders: the downloaded one if there is one.
  static std::string FindFile(const std::string& name);

  // Joins two paths, with a "/" between them if neither has one there.
  static std::string Combine(const std::string& path1, const std::string& path2);
  // Everything before the last "/"; the whole path if there is none.
  static std::string GetDirectoryName(const std::string& path);
  static std::string AppendExtension(const std::string& filePath, const std::string& extension);
  static std::string ReplaceExtension(const std::string& filePath, const std::string& extension);
  // Convert between "Assets/res/x.png" and the path of the file in the project.
  static std::string GetAbsolutePath(const std::string& relativePath);
  static std::string GetRelativePath(const std::string& absolutePath, bool startWithAssets);
  static std::string FormatResourcePath(const std::string& path);  // in lower case
  // Removes every occurrence of `part`.
  static std::string Remove(std::string path, std::string_view part);
  // Returns the path of `name` below `folder`, or nullopt if the name leads out of the folder or is one that only
  // WriteFile uses.
  static std::optional<std::string> FindInside(const std::string& folder, const std::string& name);

  static bool IsCorrect(std::string_view path);              // no spaces and no capitals
  static bool IsCorrectResourceName(std::string_view name);  // has a letter a to z, a digit or "_"
  static bool IsCorrectModelName(std::string_view name);     // begins with such a character

  // Set for each deployment. GameConfig::ServerIdx selects a server; the last one serves every unknown index.
  static std::array<ResourceServer, 6> resourceServers;
  static constexpr const char* PlatformPath = "android/";

  static std::string GetResourceServerPath();
  static std::string VersionToFormatString(const Version& version);  // "1_2_30"
  // Addresses on the resource server: of the number of archives that lead from one version to the other, and of each
  // archive.
  static std::string HotFixPatchCountPath(const Version& localVersion, const Version& remoteVersion);
  static std::string ResourceHotFixServerPath(const Version& localVersion, const Version& remoteVersion, int idx);
};

}  // namespace Mordane

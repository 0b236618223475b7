#pragma once
#include <array>

#include "foundation/Version.h"

namespace Mordane {

// A server with content updates.
struct ResourceServer {
  int index;            // as the game's settings name it
  std::string address;  // without a "/" at its end
  const char* folder;
  const char* message;  // logged whenever the server is chosen
};

// Where bundles, scripts and updates lie, on the device and on the resource server.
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
  static std::string GetAssetsPersistentUrl();  // downloaded ones, which come first
  // The file of a bundle, or any other in these two folders: the downloaded one if there is one.
  static std::string FindFile(const std::string& name);

  // One "/" between the two, if neither brings one.
  static std::string Combine(const std::string& path1, const std::string& path2);
  // What stands before the last "/"; the whole path without one.
  static std::string GetDirectoryName(const std::string& path);
  static std::string AppendExtension(const std::string& filePath, const std::string& extension);
  static std::string ReplaceExtension(const std::string& filePath, const std::string& extension);
  // Between "Assets/res/x.png" and the file in the project.
  static std::string GetAbsolutePath(const std::string& relativePath);
  static std::string GetRelativePath(const std::string& absolutePath, bool startWithAssets);
  static std::string FormatResourcePath(std::string path);  // in lower case
  // The path without every occurrence of `part`.
  static std::string Remove(std::string path, std::string_view part);
  // The path of `name` below `folder`; nothing when the name leads out of it.
  static std::optional<std::string> FindInside(const std::string& folder, const std::string& name);

  static bool IsCorrect(std::string_view path);              // neither spaces nor capitals
  static bool IsCorrectResourceName(std::string_view name);  // some letter a to z, digit or "_"
  static bool IsCorrectModelName(std::string_view name);     // begins with one

  // Settings of the deployment. GameConfig::ServerIdx chooses; the last row serves every index without a row.
  static std::array<ResourceServer, 6> resourceServers;
  static constexpr const char* PlatformPath = "android/";

  static std::string GetResourceServerPath();
  static std::string VersionToFormatString(const Version& version);  // "1_2_30"
  // How many archives lead from one version to the other, and each of them.
  static std::string HotFixPatchCountPath(const Version& localVersion, const Version& remoteVersion);
  static std::string ResourceHotFixServerPath(const Version& localVersion, const Version& remoteVersion, int idx);
};

}  // namespace Mordane

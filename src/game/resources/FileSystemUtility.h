#pragma once
#include "Mordane.h"
#include "engine/render/Picture.h"

namespace Mordane {

// Small files of the scripts and of the cloud save, a folder for each user, and pictures for the phone's album.
class FileSystemUtility {
 public:
  // Tells the id of the user who is logged in, empty for none. The login service sets it.
  static inline std::function<std::string()> getUserID;

  static std::string GetLocalPath();
  static bool Exist(const std::string& fileName);
  // False after any failure; the old file is then still whole.
  static bool Write(const std::string& fileName, std::string_view bytes);
  static std::string Read(const std::string& fileName);  // throws for a missing file

  // Whole paths, but only below the writable folder of the game.
  static void SaveTexture(const Texture& texture, const std::string& path);
  static void ClearTexture(const std::string& path);
  // Asks for the permission first, if the game does not hold it yet.
  static void SaveTextureToAlbum_Android(const std::string& name, const Texture& texture);
  // Has no lasting effect: the phone's own album is not reached from here.
  static void SaveTextureToAlbum_IOS(const std::string& name, const Texture& texture);
};
DESCRIBE_CLASS(FileSystemUtility)

}  // namespace Mordane

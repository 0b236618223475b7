#pragma once
#include "mordane/engine/render/Picture.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Stores small files of the scripts and of the cloud save, in a folder for each user, and pictures for the phone's
// album. A file name is relative to that folder.
class FileSystemUtility {
 public:
  // Returns the id of the user who is logged in, or an empty text. Set by the login service.
  static inline std::function<std::string()> getUserID;

  static std::string GetLocalPath();  // the folder of the user who is logged in
  static bool Exist(const std::string& fileName);
  // Returns false after any failure; the old file is then unchanged.
  static bool Write(const std::string& fileName, std::string_view bytes);
  static std::string Read(const std::string& fileName);  // throws for a missing file

  // While one of these exists, the user's file `fileName` reads as `bytes`. So scripts can check a new content before
  // it replaces the old one.
  class Preview {
   public:
    Preview(const std::string& fileName, std::string_view bytes);
    ~Preview();
    Preview(const Preview&) = delete;
  };

  // Writes a PNG. `path` is a whole path: GetLocalPath() and a name. Only replaces a picture.
  static void SaveTexture(const Texture& texture, const std::string& path);
  static void ClearTexture(const std::string& path);  // deletes a picture; `path` as for SaveTexture
  // Saves a picture in the phone's album. Asks the player for permission first, if the game does not have it yet.
  static void SaveTextureToAlbum_Android(const std::string& name, const Texture& texture);
  // Has no lasting effect: the phone's own album is not reached from here.
  static void SaveTextureToAlbum_IOS(const std::string& name, const Texture& texture);
};
DESCRIBE_CLASS(FileSystemUtility)

}  // namespace Mordane

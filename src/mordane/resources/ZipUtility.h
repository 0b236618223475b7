#pragma once
#include "mordane/engine/files/Zip.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Extracts archives into a folder and packs files and folders into archives. A password or callback may be left out.
class ZipUtility {
 public:
  struct UnzipCallback {
    virtual ~UnzipCallback() = default;
    virtual bool OnPreUnzip(const ZipEntry&) { return true; }  // false leaves the entry out
    virtual void OnPostUnzip(const ZipEntry&) {}               // after a file was written
    virtual void OnFinished(bool /*result*/) {}
  };
  struct ZipCallback {
    virtual ~ZipCallback() = default;
    virtual bool OnPreZip(const ZipEntry&) { return true; }
    virtual void OnPostZip(const ZipEntry&) {}
    virtual void OnFinished(bool /*result*/) {}
  };

  // Extracts an archive, without entries that lead out of the folder. If the archive is damaged or a file can't be
  // written, logs the error and returns false; files that were extracted before stay.
  static bool UnzipFile(const std::string& filePathName, const std::string& outputPath,
                        const std::string& password = "", UnzipCallback* unzipCallback = nullptr);
  // The same with an archive in memory; a damaged one throws a ZipError.
  static bool UnzipBytes(std::string_view fileBytes, const std::string& outputPath, const std::string& password = "",
                         UnzipCallback* unzipCallback = nullptr);
  // Does the work of both. Throws every error instead of logging it.
  static void Extract(const ZipReader& archive, const std::string& outputPath, UnzipCallback* unzipCallback = nullptr);

  // Adds a folder under its own name, and a file under its bare name or, with `replacePath`, under its path without
  // that. The archive appears only when all of it is written; after a failure the old one is still there.
  static bool Zip(const std::vector<std::string>& fileOrDirectoryArray, const std::string& outputPathName,
                  const std::string& password = "", ZipCallback* zipCallback = nullptr,
                  const std::string& replacePath = "");
  // The steps of Zip.
  static bool ZipFile(const std::string& filePathName, const std::string& parentRelPath, ZipWriter& zipOutputStream,
                      ZipCallback* zipCallback = nullptr);
  static bool ZipDirectory(const std::string& path, const std::string& parentRelPath, ZipWriter& zipOutputStream,
                           ZipCallback* zipCallback = nullptr);
};

}  // namespace Mordane

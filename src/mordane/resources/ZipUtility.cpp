#include "mordane/resources/ZipUtility.h"

#include <ctime>
#include <filesystem>
#include <set>

#include "mordane/engine/Log.h"
#include "mordane/engine/files/File.h"
#include "mordane/resources/PathHelper.h"

namespace Mordane {

namespace fs = std::filesystem;

namespace {

template <class Callback>
bool Finish(bool result, Callback* callback) {
  if (callback) callback->OnFinished(result);
  return result;
}

bool Fail(const char* operation, const std::exception& error) {
  LogError(fmt::format("[ZipUtility.{}]: {}", operation, error.what()));
  return false;
}

}  // namespace

bool ZipUtility::UnzipFile(const std::string& filePathName, const std::string& outputPath, const std::string& password,
                           UnzipCallback* unzipCallback) {
  if (filePathName.empty() || outputPath.empty()) return Finish(false, unzipCallback);
  try {
    return UnzipBytes(ReadFile(filePathName), outputPath, password, unzipCallback);
  } catch (const std::exception& error) {
    return Finish(Fail("UnzipFile", error), unzipCallback);
  }
}

bool ZipUtility::UnzipBytes(std::string_view fileBytes, const std::string& outputPath, const std::string& password,
                            UnzipCallback* unzipCallback) {
  if (fileBytes.empty() || outputPath.empty()) return Finish(false, unzipCallback);
  const ZipReader archive(fileBytes, password);
  try {
    Extract(archive, outputPath, unzipCallback);
  } catch (const fs::filesystem_error& error) {
    return Finish(Fail("UnzipFile", error), unzipCallback);
  }
  return Finish(true, unzipCallback);
}

void ZipUtility::Extract(const ZipReader& archive, const std::string& outputPath, UnzipCallback* unzipCallback) {
  fs::create_directories(outputPath);
  for (size_t i = 0; i < archive.GetEntries().size(); ++i) {
    const ZipEntry& entry = archive.GetEntries()[i];
    if (entry.name.empty() || (unzipCallback && !unzipCallback->OnPreUnzip(entry))) continue;
    const auto target = PathHelper::FindInside(outputPath, entry.name);
    if (!target) {
      LogWarning("[ZipUtility.UnzipFile]: " + entry.name + " leads out of the folder and is left out");
    } else if (entry.IsFolder()) {
      fs::create_directories(*target);
    } else {
      WriteFile(*target, archive.Read(i));
      if (unzipCallback) unzipCallback->OnPostUnzip(entry);
    }
  }
}

bool ZipUtility::Zip(const std::vector<std::string>& fileOrDirectoryArray, const std::string& outputPathName,
                     const std::string& password, ZipCallback* zipCallback, const std::string& replacePath) {
  if (fileOrDirectoryArray.empty() || outputPathName.empty()) return Finish(false, zipCallback);
  try {
    ZipWriter archive(outputPathName, password);
    for (const std::string& path : fileOrDirectoryArray) {
      bool added = false;
      if (fs::is_directory(path))
        added = ZipDirectory(path, "", archive, zipCallback);
      else if (fs::is_regular_file(path))
        added = ZipFile(path,
                        replacePath.empty() ? "" : PathHelper::Remove(PathHelper::GetDirectoryName(path), replacePath),
                        archive, zipCallback);
      if (!added) return Finish(false, zipCallback);
    }
    archive.Finish();
  } catch (const std::exception& error) {
    return Finish(Fail("Zip", error), zipCallback);
  }
  return Finish(true, zipCallback);
}

bool ZipUtility::ZipFile(const std::string& filePathName, const std::string& parentRelPath, ZipWriter& zipOutputStream,
                         ZipCallback* zipCallback) {
  try {
    const std::string name = fs::path(filePathName).filename();
    const ZipEntry entry{parentRelPath.empty() ? name : parentRelPath + "/" + name, std::time(nullptr),
                         fs::file_size(filePathName)};
    if (zipCallback && !zipCallback->OnPreZip(entry)) return true;
    zipOutputStream.Add(entry.name, ReadFile(filePathName));
    if (zipCallback) zipCallback->OnPostZip(entry);
    return true;
  } catch (const std::exception& error) {
    return Fail("ZipFile", error);
  }
}

bool ZipUtility::ZipDirectory(const std::string& path, const std::string& parentRelPath, ZipWriter& zipOutputStream,
                              ZipCallback* zipCallback) {
  try {
    const std::string folder = fs::canonical(path).filename();  // also right for "x/" and "."
    const std::string name = parentRelPath.empty() ? folder : PathHelper::Combine(parentRelPath, folder);
    const ZipEntry entry{name + "/", std::time(nullptr), 0};
    if (zipCallback && !zipCallback->OnPreZip(entry)) return true;
    zipOutputStream.AddFolder(entry.name);

    std::set<fs::path> files, folders;  // by name, so that equal folders give equal archives
    for (const auto& found : fs::directory_iterator(path))
      (found.is_directory() ? folders : files).insert(found.path());
    for (const fs::path& file : files) {
      if (file.extension() == ".meta")
        LogWarning(file.string() + " not to zip");
      else
        ZipFile(file, name, zipOutputStream, zipCallback);  // a file that fails is only left out
    }
    for (const fs::path& inner : folders)
      if (!ZipDirectory(inner, name, zipOutputStream, zipCallback)) return false;
    if (zipCallback) zipCallback->OnPostZip(entry);
    return true;
  } catch (const std::exception& error) {
    return Fail("ZipDirectory", error);
  }
}

}  // namespace Mordane

#pragma once
#include "mordane/sdk/cloud/DovraUser.h"

namespace Mordane {

// One uploaded save of a player: its file, an optional cover picture, and what a list of saves would show.
class ZundGameSave : public DovraObject {
 public:
  static constexpr size_t LongestSummary = 1000;  // characters

  ZundGameSave() : DovraObject("_GameSave") {}

  static DovraQuery<ZundGameSave> GetQuery() { return DovraQuery<ZundGameSave>("_GameSave"); }
  // The saves of one player, with their files' addresses.
  static DovraQuery<ZundGameSave> GetQueryWithUser(std::shared_ptr<DovraUser> user);

  std::string GetName() const { return GetText("name"); }
  void SetName(const std::string& name) { Set("name", name); }
  std::string GetSummary() const { return GetText("summary"); }
  void SetSummary(const std::string& summary) { Set("summary", summary); }
  double GetPlayedTime() const { return Get("playedTime").Number(); }
  void SetPlayedTime(double milliseconds) { Set("playedTime", milliseconds); }
  void SetModifiedAt(DovraDate time) { Set("modifiedAt", time); }
  void SetProgressValue(int progress) { Set("progressValue", progress); }
  std::shared_ptr<DovraFile> GetCover() const { return Get("cover").Object<DovraFile>(); }
  std::shared_ptr<DovraFile> GetGameFile() const { return Get("gameFile").Object<DovraFile>(); }
  // Reads the file now; it is uploaded under its own name.
  void SetGameFilePath(const std::string& path);

  // Saves it for the current user, who alone may read and write it. Needs a name, a summary and a file. A cover must be
  // PNG or JPEG.
  Task<> Save(bool fetchWhenSave = false, DovraValue where = {}) override;
};

}  // namespace Mordane

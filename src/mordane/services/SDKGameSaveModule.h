#pragma once
#include "mordane/sdk/cloud/ZundGameSave.h"
#include "mordane/services/PlayerModule.h"

namespace Mordane {

// Keeps the player's save file in step with the cloud. The scripts write the file, raise its count with WriteSaveInfo
// and upload it with GameSave. At a login, the cloud's newest save replaces the file unless the local count is higher.
//
// Whatever fails, and whenever the process ends, no save is replaced or deleted in favor of one with a lower count,
// since the content of the file tells which count it has.
class SDKGameSaveModule : public PlayerModule {
 public:
  // `check` returns whether the save file is intact. Without it nothing is uploaded. It also judges a download, if the
  // cloud has not told its size. Later calls do nothing.
  void SetCheckGameFileFunc(std::function<bool()> check);
  // Raises the count of the save file if its content has changed.
  void WriteSaveInfo();
  // Uploads the save and then deletes older records. Only one upload runs at a time; of the calls made meanwhile, only
  // the last has an effect. Does nothing if the cloud has a record with a higher count, or if its records can't be
  // read.
  Task<> GameSave(std::string saveFileName);

  // The three steps of a login. `callback` is not called after a failure or a ResetData.
  void InitLocalSaveInfo();
  Task<> GetCurrentSaves(std::function<void()> callback = {});
  // Sends the event GetLatestSaveConfig once the save file is ready to be played, so not after a failed download.
  Task<> GetLatestSaveData(std::function<void()> callback = {});

  void ResetData() override;

  // The count of the local save; 0 if there is none.
  int GetSaveID() const { return std::max(saveID, 0); }
  // The uptime in seconds from which the played time counts.
  void SetEnterGameTime(double seconds) { playedSince = seconds; }

 private:
  using Record = std::shared_ptr<ZundGameSave>;

  bool CheckSaveFile(const std::string& fileName) const;
  bool BackUpSaveFile(const std::string& saveFileName) const;
  Record CreateRecord(const std::string& saveFileName, double playedUntil) const;
  bool IsLoadRemoteSaveConfig(const ZundGameSave& record) const;
  bool IsSave(const std::string& answer, const ZundGameSave& record) const;
  Task<bool> DownLoadLatestSaveConfig();
  Task<> DeleteHistorySaveConfig();
  void SetCount(int count, const std::string& save);

  std::vector<Record> oldSaveList;  // newest first
  Record curGameSave;
  std::function<bool()> checkSaveFunc;
  bool hasPlayer = false, hasCloudRecords = false;  // whether the first two steps of a login are done
  bool isUploadSave = false;
  double playedSince = 0;   // earlier time is in the played time of curGameSave
  int saveID = -1;          // -1 means unknown
  std::string countedSave;  // checksum of the save that has this count
  int gameSaveIdx = -1;     // number of the latest GameSave call
};

}  // namespace Mordane

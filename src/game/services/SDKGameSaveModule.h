#pragma once
#include "sdk/cloud/ZundGameSave.h"
#include "services/PlayerModule.h"

namespace Mordane {

// Keeps the player's one save file in step with the cloud. The scripts write the file, count it with WriteSaveInfo and
// upload it with GameSave; at a login the cloud's newest save replaces it unless the local count is higher.
//
// Whatever fails, and wherever the process ends, no save is replaced or deleted for one of a lower count: the count
// rises only with the file that it belongs to.
class SDKGameSaveModule : public PlayerModule {
 public:
  // Says whether the save file is sound; without it nothing is uploaded. Only the first one counts.
  void SetCheckGameFileFunc(std::function<bool()> check);
  void WriteSaveInfo();
  // One upload runs at a time; of the requests made meanwhile only the last follows it. Then older records are deleted.
  // Nothing is uploaded over a record that counts higher, or that could not be looked at.
  Task<> GameSave(std::string saveFileName);

  // The three steps of a login. A query that fails, or is overtaken by ResetData, calls nothing back.
  void InitLocalSaveInfo();
  Task<> GetCurrentSaves(std::function<void()> callback = {});
  // Sends GetLatestSaveConfig when the save file is the one to play, so not after a download that failed.
  Task<> GetLatestSaveData(std::function<void()> callback = {});

  void ResetData() override;

  // The count of the local save; 0 when there is none.
  int GetSaveID() const { return std::max(saveID, 0); }
  // The uptime in seconds from which the played time counts.
  void SetEnterGameTime(double seconds) { playedSince = seconds; }

 private:
  using Record = std::shared_ptr<ZundGameSave>;

  bool CheckSaveFile(const std::string& fileName) const;
  bool BackUpSaveFile(const std::string& saveFileName) const;
  bool IsLoadRemoteSaveConfig(const ZundGameSave& record) const;
  Task<bool> DownLoadLatestSaveConfig();
  Task<> DeleteHistorySaveConfig();
  void StoreCount(int count);

  std::vector<Record> oldSaveList;  // newest first
  Record curGameSave;
  std::function<bool()> checkSaveFunc;
  bool hasPlayer = false, knowsCloud = false;  // the first two steps of a login are done
  bool isUploadSave = false;
  double playedSince = 0;  // what came before is in the played time of curGameSave
  int saveID = -1;         // unknown
  int gameSaveIdx = -1;    // of the latest request
};

}  // namespace Mordane

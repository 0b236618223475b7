#include <random>

#include "mordane/engine/Clock.h"
#include "mordane/services/SDKConst.h"
#include "mordane/services/SDKGameSaveModule.h"
#include "shared/CloudFixture.h"
#include "shared/FullDisk.h"

using namespace Mordane;

namespace {

using Mishap = CloudServer::Mishap;
constexpr const char* SaveFile = SDKConst::SaveFileName;

struct GameSaveTest : CloudFixture {
  GameSaveTest() { NewModule(); }

  void NewModule() {
    saves = New<SDKGameSaveModule>();
    saves->SetCheckGameFileFunc([this] { return isSound; });
    Hear({EventType::GetLatestSaveConfig});
  }
  Task<> Login() {
    saves->InitLocalSaveInfo();
    std::optional<Task<>> latest;
    co_await saves->GetCurrentSaves([&] { latest = saves->GetLatestSaveData([this] { heard += "done "; }); });
    if (latest) co_await *latest;
  }
  // Saves in the same steps as the game's scripts.
  Task<> Save(const std::string& content) {
    FileSystemUtility::Write(SaveFile, content);
    saves->WriteSaveInfo();
    return saves->GameSave(SaveFile);
  }
  static std::string Local(const char* name) {
    return FileSystemUtility::Exist(name) ? FileSystemUtility::Read(name) : "-";
  }
  std::string InCloud() {
    std::string all;
    for (const auto& save : cloud.saves) all += save.name + ":" + cloud.files[save.fileId].bytes + " ";
    return all;
  }
  void Befall(std::string request, Mishap mishap) {
    cloud.mishap = [=](const HttpServer::Request& one) {
      return (one.method + " " + one.path).starts_with(request) ? mishap : Mishap{};
    };
  }

  Ref<SDKGameSaveModule> saves;
  bool isSound = true;
};

TEST_F(GameSaveTest, ALoginTakesTheCloudsSaveUnlessTheLocalOneCountsHigher) {
  struct Case {
    const char* counter;                                      // null if there is no local save
    std::vector<std::pair<const char*, const char*>> stored;  // name and content, oldest first
    const char *played, *told, *afterSave;
  };
  const Case cases[] = {
      {nullptr, {}, "-", "done 54 ", "1:next "},
      {nullptr, {{"7", "cloud"}}, "cloud", "54 done ", "8:next "},
      {"9", {{"7", "cloud"}}, "local", "done 54 ", "10:next "},
      {"7\n", {{"7", "cloud"}}, "cloud", "54 done ", "8:next "},
      {"0", {{"seven", "cloud"}}, "local", "done 54 ", "1:next "},
      {"5", {{"2147483647", "damaged"}}, "local", "done 54 ", "6:next "},
      {"7x", {{"seven", "cloud"}}, "cloud", "54 done ", "1:next "},
      {"5", {{"6", "older"}, {"7", ""}}, "older", "54 done ", "7:next "},
      {"5", {{"4", "older"}, {"9", ""}}, "local", "done ", "9: 6:next "},
  };
  cloud.tellsFileSizes = false;
  int player = 0;
  for (const Case& c : cases) {
    const std::string id = "p" + std::to_string(++player);
    SCOPED_TRACE(id);
    saves->ResetData();
    LogIn(id);
    cloud.saves.clear();
    if (c.counter) FileSystemUtility::Write("saveinfo", c.counter) && FileSystemUtility::Write(SaveFile, "local");
    for (const auto& [name, content] : c.stored) cloud.AddSave(id, name, content);
    Await(Login());
    EXPECT_EQ(Local(SaveFile), c.played);
    EXPECT_EQ(Heard(), c.told);
    Await(Save("next"));
    EXPECT_EQ(InCloud(), c.afterSave);
  }
}

TEST_F(GameSaveTest, ANewGameAfterAFailedLoginDoesNotHideTheOldOne) {
  cloud.AddSave("ann", "20", "long played");
  for (const auto& [request, told] : {std::pair("GET /files", "done "), std::pair("GET /1.1/classes", "")}) {
    saves->ResetData();
    EXPECT_EQ(ErrorOf(saves->GameSave(SaveFile)), "Not Login");
    Befall(request, {Mishap::AnswerCut});
    ErrorOf(Login());
    EXPECT_EQ(Heard(), told);
    ErrorOf(Save("new game"));
    cloud.mishap = nullptr;
    Await(Save("new game"));
    EXPECT_EQ(InCloud(), "20:long played ");
  }
}

TEST_F(GameSaveTest, ASaveMadeWhileTheDownloadRunsStays) {
  cloud.AddSave("ann", "7", "old");
  FileSystemUtility::Write(SaveFile, "local");
  FileSystemUtility::Write("saveinfo", "7");
  Befall("GET /files", {.delayMilliseconds = 1000});
  const Task<> login = Login();
  Settle();
  Await(Save("new"));
  Pass(1000);
  Await(login);
  EXPECT_EQ(Local(SaveFile) + Local("saveinfo"), "new8");
}

TEST_F(GameSaveTest, AProcessThatEndsBeforeTheCountIsWrittenLosesNoProgress) {
  cloud.AddSave("ann", "5", "of the cloud");
  Await(Login());
  const auto restart = [this] {
    EndProcess();
    StartProcess();
    NewModule();
    ErrorOf(Login());
  };
  FileSystemUtility::Write(SaveFile, "later");
  restart();
  EXPECT_EQ(Local(SaveFile), "later");
  Await(Save("of this phone"));
  EXPECT_EQ(InCloud(), "7:of this phone ");

  cloud.AddSave("ann", "20", "of another phone");
  restart();
  FileSystemUtility::Write("saveinfo", "7");  // as if the process had ended before the download wrote its count
  Befall("GET", {Mishap::Refused});
  restart();
  ErrorOf(Save("played offline"));
  cloud.mishap = nullptr;
  restart();
  EXPECT_EQ(Local(SaveFile), "played offline");
}

TEST_F(GameSaveTest, OnlyASaveThatWasWrittenCounts) {
  cloud.AddSave("ann", "8", "of the cloud");
  FileSystemUtility::Write("saveinfo", "9");  // and no save
  Await(Login());
  EXPECT_EQ(Local(SaveFile), "of the cloud");
  {
    const FullDisk full(100);
    for (int i = 0; i < 3; ++i) Await(Save(std::string(200, 'x')));
  }
  EXPECT_EQ(Local("saveinfo") + " " + InCloud(), "8 8:of the cloud ");
  Heard();
  {
    const FullDisk full(0);
    Await(Login());
  }
  EXPECT_EQ(Heard(), "54 done ") << "one may play on a full disk";
  Await(Save("next"));
  EXPECT_EQ(InCloud(), "9:next ");
}

TEST_F(GameSaveTest, AnAnswerThatIsNoSaveReplacesNone) {
  cloud.AddSave("ann", "7", "hour 7");
  FileSystemUtility::Write(SaveFile, "hour 6");
  FileSystemUtility::Write("saveinfo", "6");
  saves = New<SDKGameSaveModule>();
  saves->SetCheckGameFileFunc([] { return std::stoi(FileSystemUtility::Read(SaveFile).substr(5)) > 0; });
  const char* page = "<html>Please accept our terms</html>";
  for (const auto& [tellsSizes, answer] : {std::pair(true, page), std::pair(true, ""), std::pair(false, page)}) {
    cloud.tellsFileSizes = tellsSizes;
    cloud.http.On("GET /files/*", {.body = answer});
    Await(Login());
    EXPECT_EQ(Heard() + Local(SaveFile), "done hour 6");
  }
  cloud.http.On("GET /files/*", {.body = "hour 7"});
  Await(Login());
  EXPECT_EQ(Heard() + Local(SaveFile), "54 done hour 7");
}

TEST_F(GameSaveTest, OfTwoDevicesInUseAtOnceANewOneGetsTheSaveWithMoreProgress) {
  cloud.AddSave("ann", "9", "of the tablet");
  cloud.AddSave("ann", "3", "of a phone that was left on");
  Await(Login());
  EXPECT_EQ(Local(SaveFile), "of the tablet");
}

TEST_F(GameSaveTest, UploadsOnlyWhatIsSoundAndCleansUpOnlyBehindItsOwnFile) {
  cloud.AddSave("ann", "3", "other", "notes");
  Await(Login());
  EXPECT_EQ(Local(SaveFile), "-");
  Await(saves->GameSave(SaveFile));
  isSound = false;
  saves->SetCheckGameFileFunc([] { return true; });
  Await(Save("broken"));
  isSound = true;
  Await(saves->GameSave("../../.userdata"));
  EXPECT_EQ(cloud.Count("POST", "/"), 0);
  FileSystemUtility::Write("notes", "more");
  Await(saves->GameSave("notes"));
  EXPECT_EQ(InCloud(), "3:other 1:more ");
}

TEST_F(GameSaveTest, AnUploadThatAPublicNetworkAnswersReplacesNoSave) {
  cloud.AddSave("ann", "7", "old");
  Await(Login());
  cloud.http.On("* /portal", {.body = "Welcome"});
  cloud.http.On("* /upload*", {.status = 302, .headers = {{"Location", "/portal"}}});
  for (const char* provider : {"s3", "formstore"}) {
    cloud.provider = provider;
    EXPECT_EQ(ErrorOf(Save("new")), "the upload failed: HTTP 302");
    EXPECT_EQ(InCloud(), "7:old ");
  }
  cloud.http.On("* /upload*", {.body = "<!DOCTYPE html><HTML>Welcome"});
  EXPECT_EQ(ErrorOf(Save("new")), "the upload failed: a web page answered it");
  EXPECT_EQ(InCloud(), "7:old ");
}

TEST_F(GameSaveTest, OfTheSavesDuringAnUploadOnlyTheLastIsUploaded) {
  Await(Login());
  Befall("PUT /upload", {.delayMilliseconds = 5000});
  std::vector<Task<>> requests;
  std::vector<int64_t> ends(4);
  for (int frame = 0; frame <= 70; ++frame) {
    if (frame <= 3) requests.push_back(Save("v" + std::to_string(frame)));
    if (frame == 0 || frame == 50 || frame == 63) Settle();
    for (size_t i = 0; i < requests.size(); ++i)
      if (requests[i].IsDone() && !ends[i]) ends[i] = Clock::UptimeMilliseconds();
    cloud.mishap = nullptr;
    World::Step(0.1f);
  }
  EXPECT_EQ(ends, (std::vector<int64_t>{5000, 2100, 2200, 6300}));
  EXPECT_EQ(cloud.Count("PUT", "/upload"), 2);
  EXPECT_EQ(InCloud(), "4:v3 ");
}

TEST_F(GameSaveTest, CountsPlayedTimeOnce) {
  cloud.AddSave("ann", "1", "old", "mordane_data_back", 60'000);
  Await(Login());
  Pass(100'000);
  saves->SetEnterGameTime(Clock::UptimeSeconds());
  for (const auto& [wait, played] : {std::pair(30'000, 90'000), std::pair(20'000, 110'000)}) {
    Pass(wait);
    Await(Save("new"));
    EXPECT_EQ(cloud.saves.back().playedTime, played);
  }
}

TEST_F(GameSaveTest, NothingOfOnePlayerReachesTheNext) {
  for (int frames = 0; frames < 30; ++frames) {
    LogIn("ann");
    cloud.AddSave("ann", std::to_string(100 + 2 * frames), "of ann");
    const Task<> login = Login();
    login.Then([this] {
      if (heard.ends_with("done ")) (void)Save("of ann");
    });
    for (int frame = 0; frame < frames; ++frame) World::Step(0);
    saves->ResetData();
    LogIn("bob");
    Heard();
    Settle();
    ASSERT_EQ(Heard() + Local(SaveFile) + Local("saveinfo"), "--") << frames;
    ASSERT_EQ(saves->GetSaveID(), 0);
  }
  EXPECT_EQ(std::ranges::count(cloud.saves, "bob", &CloudServer::Save::owner), 0);
}

// Each life is one run of the game, on one of two machines. It logs in, saves now and then, and ends after a random
// number of frames. Any request may fail, before or after it has taken effect. The content of each save is its own
// number, so the test notices a save that has the content of another one.
TEST_F(GameSaveTest, NoProgressIsLostInAThousandLives) {
  std::mt19937 random(12);
  const auto roll = [&](int sides) { return static_cast<int>(random() % sides); };
  int failuresInTen = 0;
  cloud.mishap = [&](const HttpServer::Request&) {
    return Mishap{roll(10) < failuresInTen ? static_cast<decltype(Mishap::kind)>(1 + roll(4)) : Mishap::None,
                  roll(3) * 1000};
  };
  const auto onDisk = [] { return std::atoi(Local(SaveFile).c_str()); };
  std::map<std::string, int> bestOnDisk;
  int bestInCloud = 0, uploads = 0, downloads = 0;
  for (int life = 0; life < 1000; ++life) {
    SCOPED_TRACE(life);
    const std::string machine = roll(2) ? "phone" : "tablet";
    if (roll(25) == 0) {  // the player replaces the machine with a new one
      std::filesystem::remove_all(folder / machine);
      bestOnDisk[machine] = 0;
    }
    EndProcess();
    StartProcess(machine);
    NewModule();
    failuresInTen = roll(4);
    const Task<> login = Login();
    for (int frames = roll(120); frames > 0; --frames) {
      World::Step(0.5f);
      int kept = onDisk();
      ASSERT_GE(kept, bestOnDisk[machine]);
      downloads += kept > bestOnDisk[machine];
      if (roll(login.IsDone() ? 30 : 100) == 0) {
        (void)Save(std::to_string(saves->GetSaveID() + 1));
        kept = onDisk();
      }
      ASSERT_EQ(kept, saves->GetSaveID());
      bestOnDisk[machine] = kept;

      int best = 0;
      for (const auto& save : cloud.saves) {
        ASSERT_EQ(cloud.files[save.fileId].bytes, save.name);
        best = std::max(best, std::stoi(save.name));
      }
      ASSERT_GE(best, bestInCloud);
      uploads += best > std::exchange(bestInCloud, best);
    }
    cloud.http.requests.clear();
  }
  EXPECT_GT(uploads, 100);
  EXPECT_GT(downloads, 50);
  EXPECT_LT(cloud.saves.size(), 50u);
}

}  // namespace

#include <openssl/evp.h>
#include <openssl/pem.h>

#include "mordane/engine/files/Encoding.h"
#include "mordane/resources/LoadManager.h"
#include "mordane/sdk/ServiceSettings.h"
#include "mordane/start/Installation.h"
#include "mordane/start/VersionCheck.h"
#include "mordane/ui/SystemWindows.h"
#include "shared/FullDisk.h"
#include "shared/KilledProcess.h"
#include "shared/StartFixture.h"

namespace Mordane {
namespace {

namespace fs = std::filesystem;

// The program ships with old versions of the files "a" and "deep/b". The file "new/c" comes only with the hot fix.
class HotFixTest : public StartFixture {
 protected:
  static constexpr const char *Old = "old a, old b, -", *New = "new a, new b, new c";

  HotFixTest() {
    WriteFile(PathHelper::GetAssetsUrl() + "a", "old a");
    WriteFile(PathHelper::GetAssetsUrl() + "deep/b", "old b");
    Publish({first, second});
  }

  // What the game would load for the three names now. "-" stands for a missing file.
  static std::string Content() {
    const auto read = [](const char* name) {
      const std::string file = PathHelper::FindFile(name);
      return fs::is_regular_file(file) ? ReadFile(file) : "-";
    };
    return read("a") + ", " + read("deep/b") + ", " + read("new/c");
  }
  // The server answers the first request for `path` with `bad`, and later ones with `good`.
  void FailOnce(const std::string& path, HttpServer::Reply bad, const std::string& good) {
    server.On("GET " + path, [bad, good, isFirst = std::make_shared<bool>(true)](const HttpServer::Request&) {
      return std::exchange(*isFirst, false) ? bad : HttpServer::Reply{.body = good};
    });
  }

  const std::string first = Zip({{"version.txt", "1.2.7"}, {"a", "new a"}});
  const std::string second = Zip({{"deep/b", "new b"}, {"new/c", "new c"}});
};

TEST(UpdateKindTest, FollowsTheFirstThreeNumbers) {
  using enum UpdateKind;
  for (const auto& [local, remote, kind] : {std::tuple{"1.2.5", "1.2.7", Hot},
                                            {"1.2.5", "1.3.0", Cold},
                                            {"1.9.9", "2.0.0", Cold},
                                            {"1.3.0", "1.2.9", None},
                                            {"2.0.0", "1.9.9", None},
                                            {"1.2.5", "1.2.5.9", None},
                                            {"1.2.5", "1.2.4", None}})
    EXPECT_EQ(DecideUpdate(*Version::Parse(local), *Version::Parse(remote)), kind) << local << " " << remote;
}

TEST_F(HotFixTest, InstallsAndShowsItsProgress) {
  GameMain& start = Launch();
  Lines shown;
  ASSERT_TRUE(Until([&] {
    if (const auto* window = HotfixWindow::GetOpen())
      shown.push_back(window->GetSceneObject().GetComponentInChildren<Text>()->GetText());
    return ScriptState::Current();
  }));
  shown.erase(std::unique(shown.begin(), shown.end()), shown.end());
  EXPECT_EQ(shown, (Lines{"0%", "33%", "66%", "100%"}));
  EXPECT_EQ(Asked(), "version.txt info.txt 1_2_5_0.zip 1_2_5_1.zip ");
  EXPECT_EQ(Content(), New);
  EXPECT_EQ(start.GetCurVersion(), "1.2.5");
  EXPECT_EQ(&Corvane::LoadManager::GetInstance().GetSceneObject(), &start.GetSceneObject());

  GameMain& next = Launch();
  ASSERT_TRUE(UntilScriptsRun());
  EXPECT_EQ(next.GetCurVersion(), "1.2.7");
  EXPECT_EQ(Asked(), "version.txt ");
  EXPECT_EQ(complaints, Lines{});
}

TEST_F(HotFixTest, AHotFixWithoutAVersionFileKeepsTheVersion) {
  for (const auto& [archives, content] : {std::pair{Lines{}, Old}, {Lines{second}, "old a, new b, new c"}}) {
    Publish(archives);
    Launch();
    ASSERT_TRUE(UntilScriptsRun());
    EXPECT_EQ(Content(), content);
    EXPECT_EQ(Installation::Open().ToString(), "1.2.5");
  }
  WriteFile(PathHelper::GetAssetsUrl() + "version.txt", "1.3.0");
  Installation::Open();
  EXPECT_EQ(Content(), Old) << "its files don't hide those of a newer program";
}

TEST_F(HotFixTest, ABadAnswerIsSaidInOneLineAndAskedForAgain) {
  const std::string version = "/down/version.txt", count = FixFolder + "info.txt", archive = FixFolder + "1_2_5_1.zip";
  const HttpServer::Reply logIn = {.body = "<html>Welcome to the hotel's network</html>"};
  std::string flipped = second;
  flipped[flipped.find("new/c") + 6] ^= 1;  // one wrong bit in the file's contents
  Files many;
  for (int i = 0; i <= 50'000; ++i) many.emplace(std::to_string(i), "");
  struct Case {
    std::string path;
    HttpServer::Reply reply;
    const char* line;
  };
  for (const Case& c : std::vector<Case>{
           {version, {.status = 500}, "version.txt is tried again: HTTP 500"},
           {version, logIn, "version.txt is tried again: the reply is not a version"},
           {count, {.drops = true}, "info.txt is tried again: "},
           {count, logIn, "info.txt is tried again: the reply is not a number"},
           {count, {.body = "-1"}, "info.txt is tried again: the reply is not a number"},
           {archive, logIn, "1_2_5_1.zip is tried again: "},
           {archive, {}, "1_2_5_1.zip is tried again: it is empty"},
           {archive, {.body = second, .cutAfter = 50}, "1_2_5_1.zip is tried again: "},
           {archive, {.body = second.substr(0, second.size() - 30)}, "1_2_5_1.zip is tried again: "},
           {archive, {.body = flipped}, "1_2_5_1.zip is tried again: "},
           {archive,
            {.body = Zip({{"version.txt", "soon"}})},
            "1_2_5_1.zip is tried again: its version.txt holds no version"},
           {archive,
            {.body = Zip({{"version.txt", "12.7.0"}})},
            "1_2_5_1.zip is tried again: it brings version 12.7.0, not 1.2.7"},
           {archive, {.body = Zip({{".hotfix/accepted/a", "?"}})}, "1_2_5_1.zip is tried again: it holds .hotfix"},
           {archive, {.body = Zip({{"version.txt/a", "?"}})}, "1_2_5_1.zip is tried again: it holds version.txt/a"},
           {archive, {.body = Zip({{"x/../Local/save", "?"}})}, "1_2_5_1.zip is tried again: it holds Local/save"},
           {archive, {.body = Zip({{".userdata", "?"}})}, "1_2_5_1.zip is tried again: it holds .userdata"},
           {archive, {.body = Zip(many)}, "1_2_5_1.zip is tried again: it holds more than 50000 files"},
           // What is unpacked before the archive turns out to be bad is not installed either.
           {archive, {.body = Zip({{"new/c", "?"}, {std::string(300, 'x'), "?"}})}, "1_2_5_1.zip is tried again: "},
           {archive, {.body = Zip({{"new/c", "?"}, {"new/c/d", "?"}})}, "1_2_5_1.zip is tried again: "},
       }) {
    SCOPED_TRACE(c.line);
    Publish({first, second});
    FailOnce(c.path, c.reply, c.path == version ? "1.2.7" : c.path == count ? "2" : second);
    complaints.clear();
    fs::remove_all(Application::persistentFolder);
    Preferences::SetInt("privacy_agreement_value", 1);

    Launch();
    ASSERT_TRUE(Until(ConnectingNetworkWindow::IsOpend));
    EXPECT_EQ(Content(), Old);
    Asked();
    for (int frame = 0; frame < 9; ++frame) World::Step(0.05f);
    EXPECT_EQ(Asked(), "") << "not before half a second";
    ASSERT_TRUE(UntilScriptsRun());
    EXPECT_EQ(Content(), New);
    EXPECT_EQ(Installation::Open().ToString(), "1.2.7");
    ASSERT_EQ(complaints.size(), 1);
    EXPECT_TRUE(complaints[0].starts_with(c.line)) << complaints[0];
  }
}

TEST_F(HotFixTest, ADamagedFileIsFetchedAgain) {
  const fs::path live = PathHelper::GetAssetsPersistentUrl();
  WriteFile(live / ".userdata", "a login");
  const auto update = [&] {
    Launch();
    ASSERT_TRUE(UntilScriptsRun());
    EXPECT_EQ(Content(), New);
    Quit();
  };
  {
    const FullDisk full(40);  // takes the files, but not the list of their sizes, which is made up for later
    update();
  }
  for (const auto& damage : {+[](const fs::path& folder) { fs::resize_file(folder / "deep/b", 1); },
                             +[](const fs::path& folder) { fs::remove(folder / "deep/b"); },
                             +[](const fs::path& folder) { fs::remove(folder / "version.txt"); }}) {
    update();
    damage(live);
    EXPECT_EQ(Installation::Open().ToString(), "1.2.5");
    EXPECT_EQ(Content(), Old);
    update();
  }
  EXPECT_EQ(ReadFile(live / ".userdata"), "a login");
}

TEST_F(HotFixTest, WaitsForRoomOnAFullDisk) {
  Publish({first, Zip({{"deep/b", "new b"}, {"large", std::string(5000, 'x')}, {"new/c", "new c"}})});
  Launch();
  std::optional<FullDisk> full(std::in_place, 1000);
  const bool hasTriedTwice = Until([&] { return complaints.size() == 2; });
  full.reset();
  ASSERT_TRUE(hasTriedTwice);
  EXPECT_NE(complaints[0].find("cannot write"), std::string::npos) << complaints[0];
  EXPECT_TRUE(ConnectingNetworkWindow::IsOpend());
  EXPECT_EQ(Content(), Old);

  ASSERT_TRUE(UntilScriptsRun());
  EXPECT_EQ(Content(), New);
  EXPECT_EQ(fs::file_size(PathHelper::FindFile("large")), 5000);
  EXPECT_EQ(Asked(), "version.txt info.txt 1_2_5_0.zip 1_2_5_1.zip ");
}

TEST_F(HotFixTest, OneGameAtATimeInstalls) {
  std::unique_ptr<FolderLock> other = Installation::TryLock();
  Launch();
  ASSERT_TRUE(Until(ConnectingNetworkWindow::IsOpend));
  for (int frame = 0; frame < 20; ++frame) World::Step(0.05f);
  EXPECT_EQ(Asked(), "");
  // The other game has installed the update by itself.
  ASSERT_TRUE(Installation::Unpack(first, {1, 2, 7}) && Installation::Unpack(second, {1, 2, 7}));
  Installation::Install({1, 2, 5});
  other.reset();
  ASSERT_TRUE(UntilScriptsRun());
  EXPECT_EQ(Asked(), "version.txt ");
  EXPECT_EQ(Content(), New);
}

// The publisher signs with this key. The program has the public half, in public.pem.
class SignedHotFixTest : public HotFixTest {
 protected:
  SignedHotFixTest() {
    std::FILE* file = std::fopen((folder / "public.pem").c_str(), "w");
    PEM_write_PUBKEY(file, key.get());
    std::fclose(file);
  }
  void LaunchWithKey() {
    fs::remove_all(Application::persistentFolder);
    Preferences::SetInt("privacy_agreement_value", 1);
    Launch();
    ServiceSettings::Get().hotFixKeyFile = folder / "public.pem";
  }
  std::string Sign(const std::string& bytes) const {
    unsigned char signature[100];
    size_t size = sizeof signature;
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    EVP_DigestSignInit(context.get(), nullptr, EVP_sha256(), nullptr, key.get());
    EVP_DigestSign(context.get(), signature, &size, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    return std::string(signature, signature + size);
  }
  // The file archives.txt for these archives, as sha256sum makes it.
  static std::string List(const std::vector<std::string>& archives, const std::string& versions = "1_2_7/1_2_5") {
    std::string list;
    for (size_t i = 0; i < archives.size(); ++i)
      list += fmt::format("{}  {}/1_2_5_{}.zip\n", Sha256Hex(archives[i]), versions, i);
    return list;
  }
  void Serve(const std::string& name, const std::string& body) { server.On("GET " + FixFolder + name, {.body = body}); }

  const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key{EVP_EC_gen("P-256"), EVP_PKEY_free};
};

TEST_F(SignedHotFixTest, OnlyWhatTheListNamesIsInstalled) {
  const std::string list = List({first, second}), old = List({first, second}, "1_2_6/1_2_5");
  const std::string again = " is tried again: ", other = again + "archives.txt does not name 1_2_7/1_2_5/";
  struct Case {
    const char* file;
    HttpServer::Reply reply;  // to the first request; later ones get the right file
    std::string line;
  };
  for (const Case& c : std::vector<Case>{
           {"1_2_5_1.zip", {.body = Zip({{"forged", "!"}})}, "1_2_5_1.zip" + other + "1_2_5_1.zip with these bytes"},
           {"1_2_5_1.zip", {.body = first}, "1_2_5_1.zip" + other + "1_2_5_1.zip with these bytes"},
           {"archives.txt",
            {.body = List({first})},
            "1_2_5_0.zip" + again + "the signature archives.txt.sig does not fit"},
           {"archives.txt",
            {.status = 404},
            "1_2_5_0.zip" + again + "the signed list archives.txt is missing: HTTP 404"},
           {"archives.txt.sig",
            {.status = 404},
            "1_2_5_0.zip" + again + "the signature archives.txt.sig is missing: HTTP 404"},
       }) {
    SCOPED_TRACE(c.line);
    Publish({first, second});
    Serve("info.txt", "1");  // nobody has signed this number
    Serve("archives.txt", list);
    Serve("archives.txt.sig", Sign(list));
    const std::string good = std::string(c.file) == "archives.txt" ? list : c.reply.status == 404 ? Sign(list) : second;
    FailOnce(FixFolder + c.file, c.reply, good);
    LaunchWithKey();
    complaints.clear();
    ASSERT_TRUE(UntilScriptsRun());
    EXPECT_EQ(Content(), New);
    EXPECT_FALSE(fs::exists(PathHelper::FindFile("forged")));
    EXPECT_EQ(complaints, Lines{c.line});
  }

  // The server passes an older hot fix off as this one.
  Serve("archives.txt", old);
  Serve("archives.txt.sig", Sign(old));
  LaunchWithKey();
  EXPECT_TRUE(
      Until([&] { return complaints.back().ends_with("does not name 1_2_7/1_2_5/1_2_5_0.zip with these bytes"); }));
  EXPECT_EQ(Content(), Old);

  LaunchWithKey();
  ServiceSettings::Get().hotFixKeyFile = folder / "game/version.txt";
  EXPECT_FALSE(UntilScriptsRun()) << "without a key that can be read, nothing can be checked";
  EXPECT_EQ(Content(), Old);
}

TEST_F(SignedHotFixTest, AHotFixThatIsReplacedMeanwhileIsFetchedAnew) {
  const std::string changed = Zip({{"deep/b", "newer b"}}), list = List({first, second}), next = List({first, changed});
  Publish({first, changed});
  FailOnce(FixFolder + "archives.txt", {.body = list}, next);
  FailOnce(FixFolder + "archives.txt.sig", {.body = Sign(list)}, Sign(next));
  LaunchWithKey();
  ASSERT_TRUE(UntilScriptsRun());
  EXPECT_EQ(Asked(),
            "version.txt info.txt 1_2_5_0.zip archives.txt archives.txt.sig 1_2_5_1.zip archives.txt archives.txt.sig "
            "info.txt 1_2_5_0.zip archives.txt archives.txt.sig 1_2_5_1.zip archives.txt archives.txt.sig ");
  EXPECT_EQ(Content(), "new a, newer b, -");
}

// Such an archive needs no list.
TEST_F(SignedHotFixTest, AnArchiveThatIsSignedAloneMustBringTheWholeGame) {
  Files files = {{"a", "new a"}, {"deep/b", "new b"}, {"new/c", "new c"}};
  for (const auto& file : fs::recursive_directory_iterator(PathHelper::GetAssetsUrl()))
    if (file.is_regular_file())
      files.try_emplace(file.path().lexically_relative(PathHelper::GetAssetsUrl()), ReadFile(file.path()));
  files["version.txt"] = "1.2.7";
  const std::string whole = Zip(files);
  files.erase("assets/res/timelines.orbel3d");
  for (const std::string& archive : {Zip(files), first, whole}) {
    Publish({archive});
    Serve("1_2_5_0.zip.sig", Sign(archive));
    LaunchWithKey();
    complaints.clear();
    ASSERT_TRUE(Until([&] { return ScriptState::Current() || !complaints.empty(); }));
    EXPECT_EQ(complaints, archive == whole
                              ? Lines{}
                              : Lines{"1_2_5_0.zip is tried again: the signed list archives.txt is missing: HTTP 404"});
    EXPECT_EQ(Content(), archive == whole ? New : Old);
  }
}

TEST_F(HotFixTest, WhereverTheProcessEndsTheNextStartFindsOneVersionWhole) {
  const auto update = [&] {
    HttpServer own;  // dies with the killed process, so no open connection is left for the next one
    for (ResourceServer& row : PathHelper::resourceServers) row.address = own.Url();
    own.On("GET *", [&](const HttpServer::Request& request) {
      const std::string& path = request.path;
      return HttpServer::Reply{.body = path.ends_with("version.txt") ? "1.2.7"
                                       : path.ends_with("info.txt")  ? "2"
                                       : path.ends_with("0.zip")     ? first
                                                                     : second};
    });
    Launch();
    return UntilScriptsRun();
  };
  const std::string live = PathHelper::GetAssetsPersistentUrl();
  // An earlier hot fix has left files that this one replaces: one by a folder, and a folder by a file.
  for (const auto& [name, bytes] :
       Files{{"version.txt", "1.2.5"}, {"a", "old a"}, {"deep", "a file"}, {"new/c/d", "in a folder"}})
    WriteFile(live + name, bytes);
  std::map<std::string, int> found;
  ForEachKill(Application::persistentFolder, update, [&] {
    const std::string version = Installation::Open().ToString();
    ++found[version];
    EXPECT_EQ(Content(), version == "1.2.7" ? New : Old);
    EXPECT_FALSE(fs::exists(live + ".hotfix"));
    Launch();
    ASSERT_TRUE(UntilScriptsRun());
    EXPECT_EQ(Content(), New);
    Quit();
  });
  EXPECT_EQ(found.size(), 2);
  EXPECT_GT(found["1.2.5"], 10);
  EXPECT_GT(found["1.2.7"], 4);
}

// One by one, 20,000 files would take minutes to reach the disk, and their names would need room on a full one.
TEST_F(HotFixTest, AllFilesAreOnTheDiskTogetherBeforeTheNewVersionCounts) {
  Files many;
  for (int i = 0; i < 50; ++i) many.emplace(fmt::format("new/{}", i), "");
  ASSERT_TRUE(Installation::Unpack(first, {1, 2, 7}) && Installation::Unpack(Zip(many), {1, 2, 7}));
  std::string calls;
  const auto install = [] { return Installation::Install({1, 2, 5}), true; };
  WatchProcess(install, [&](const SystemCall& call) {
    if (call.entry.nr == SYS_syncfs)
      calls += "flush all, ";
    else if (call.entry.nr == SYS_fsync)
      calls += "flush, ";
    else if (ChangesFiles(call))
      calls += "change, ";
  });
  EXPECT_TRUE(calls.starts_with("flush all, change, flush, change, ")) << calls;
  EXPECT_LT(std::ranges::count(calls, ','), 50) << "the new folder is moved as a whole";
}

TEST_F(HotFixTest, ANewProgramDeletesOldHotFixesWhereverItsFirstStartEnds) {
  WriteFile(PathHelper::GetAssetsUrl() + "version.txt", "1.3.0");
  const std::string live = PathHelper::GetAssetsPersistentUrl();
  for (const char* installed : {"1.2.7", "garbage"}) {
    int changes = 0;
    for (const char* name : {"a", "deep/b", "new/c", "z", "version.txt"}) WriteFile(live + name, installed);
    ForEachKill(
        Application::persistentFolder, [] { return Installation::Open().Minor == 3; },
        [&] {
          ++changes;
          EXPECT_EQ(Installation::Open().ToString(), "1.3.0");
          EXPECT_EQ(std::vector<fs::path>(fs::directory_iterator(live), {}), std::vector<fs::path>{live + "local"});
          EXPECT_TRUE(Preferences::Has("privacy_agreement_value"));
        });
    EXPECT_GT(changes, 7);
  }
}

}  // namespace
}  // namespace Mordane

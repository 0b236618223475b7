/*
 * Tests path and version handling, the addresses of updates, and the storage of user files and
 * pictures. Much of this depends on static settings such as the persistent folder, the server
 * number and the user ID function, so a test sets what it needs before it calls the code. File
 * tests work in temporary folders and check both the returned result and what is really on disk.
 */
#include "Common.h"
#include "mordane/engine/Application.h"
#include "mordane/engine/PhoneSystem.h"
#include "mordane/engine/files/File.h"
#include "mordane/engine/script/ScriptState.h"
#include "mordane/engine/tasks/MainThread.h"
#include "mordane/foundation/GameConfig.h"
#include "mordane/resources/FileSystemUtility.h"
#include "mordane/resources/PathHelper.h"

using namespace Mordane;

TEST(Path, JoinsAndCutsPaths) {
  // Combine adds a slash only when neither side has one and does not merge two of them. A path
  // without a slash is its own directory name.
  EXPECT_EQ(PathHelper::Combine("a/", "b"), "a/b");
  EXPECT_EQ(PathHelper::Combine("a", "/b"), "a/b");
  EXPECT_EQ(PathHelper::Combine("a", "b"), "a/b");
  EXPECT_EQ(PathHelper::Combine("a/", "/b"), "a//b");
  EXPECT_EQ(PathHelper::GetDirectoryName("assets/res/x.png"), "assets/res");
  EXPECT_EQ(PathHelper::GetDirectoryName("x"), "x");
  EXPECT_EQ(PathHelper::ReplaceExtension("assets/res/a.b.png", ".orbel3d"), "assets/res/a.b.orbel3d");
  // The dot in the folder v1.2 does not count as the start of an extension, so the new one is
  // appended to the name.
  EXPECT_EQ(PathHelper::ReplaceExtension("assets/v1.2/a", ".orbel3d"), "assets/v1.2/a.orbel3d");

  Application::dataFolder = "/project/Assets";
  // The leading "Assets" is the data folder itself, so it must not appear twice in the result. The
  // flag of GetRelativePath decides whether it is kept on the way back.
  EXPECT_EQ(PathHelper::GetAbsolutePath("Assets/res/a.png"), "/project/Assets/res/a.png");
  EXPECT_EQ(PathHelper::GetAbsolutePath("res/a.png"), "/project/Assets/res/a.png");
  EXPECT_EQ(PathHelper::GetRelativePath("/project/Assets/res/a.png", true), "Assets/res/a.png");
  EXPECT_EQ(PathHelper::GetRelativePath("/project/Assets/res/a.png", false), "res/a.png");
}

TEST(Path, ReadsVersions) {
  EXPECT_EQ(Version::Parse("1.4.12\r\n"), (Version{1, 4, 12}));
  EXPECT_EQ(Version::Parse("1.4.12.3")->ToString(), "1.4.12.3");
  // Parts are compared as numbers, so 10 is above 9. If one version is the beginning of the other,
  // the shorter one is less.
  EXPECT_LT(*Version::Parse("1.4"), *Version::Parse("1.4.0"));
  EXPECT_LT(*Version::Parse("1.9.9"), *Version::Parse("1.10"));
  // A version has two to four parts without signs, gaps or a final dot. The last text has a part
  // that does not fit into 32 bits and must be refused, not wrapped around.
  for (const char* text : {"", "1", "1.", "1..2", "1.2.3.4.", "1.2.3.4.5", "-1.2", "1.2 3", "<html>", "1.99999999999"})
    EXPECT_FALSE(Version::Parse(text)) << text;
}

TEST(Path, AddressesUpdatesByServerAndVersion) {
  const Version local{1, 0, 5}, remote{1, 0, 7};
  PathHelper::resourceServers[3].address = "https://updates.example";
  // Server numbers start at 1, so 4 selects the entry with index 3, and 17 below selects the last
  // entry. In the address the remote version comes before the local one, with underscores for
  // dots.
  GameConfig::ServerIdx = 4;
  EXPECT_EQ(PathHelper::HotFixPatchCountPath(local, remote),
            "https://updates.example/down/android/AssetBundles_HotFix/1_0_7/1_0_5/info.txt");
  EXPECT_EQ(PathHelper::ResourceHotFixServerPath(local, remote, 2),
            "https://updates.example/down/android/AssetBundles_HotFix/1_0_7/1_0_5/1_0_5_2.zip");
  PathHelper::resourceServers.back().address = "https://others.example";
  GameConfig::ServerIdx = 17;
  EXPECT_EQ(PathHelper::GetResourceServerPath(), "https://others.example/down/");
  // The number is static, so 17 would otherwise stay in force for tests that run later in this
  // process.
  GameConfig::ServerIdx = 4;
}

TEST(Path, KeepsFilesOfEachUserInAFolder) {
  TemporaryFolder folder;
  Application::persistentFolder = folder.ToString();
  EXPECT_EQ(FileSystemUtility::GetLocalPath(), folder / "local");
  // Dots and slashes in an ID are percent-encoded while letters, digits, "_" and "-" stay. An ID
  // like this one therefore names a single folder below local and cannot lead out of it.
  FileSystemUtility::getUserID = [] { return "../ann_1-x"; };
  EXPECT_EQ(FileSystemUtility::GetLocalPath(), folder / "local/%2E%2E%2Fann_1-x");

  // The length is given because the text contains a zero byte, at which a plain C string would
  // end.
  const std::string bytes("a\0b", 3);
  EXPECT_THROW(FileSystemUtility::Read("save"), std::exception);
  EXPECT_TRUE(FileSystemUtility::Write("save", bytes));
  EXPECT_TRUE(FileSystemUtility::Exist("save"));
  EXPECT_EQ(FileSystemUtility::Read("save"), bytes);
  EXPECT_FALSE(FileSystemUtility::Write("../save", "x"));
  EXPECT_FALSE(std::filesystem::exists(folder / "local/save"));

  // The temporary file of a save must not be called "save.new", or saving "save" would destroy a
  // file that the game wrote under that name.
  EXPECT_TRUE(FileSystemUtility::Write("save.new", "of its own") && FileSystemUtility::Write("save", bytes));
  EXPECT_EQ(FileSystemUtility::Read("save.new"), "of its own");
  EXPECT_FALSE(FileSystemUtility::Write("save" + std::string(UnfinishedEnding), "would go with the next save"));

  // A save that fails leaves the old file. Here it fails because a folder has the name of the temporary file.
  std::filesystem::create_directories(FileSystemUtility::GetLocalPath() + "/save" + std::string(UnfinishedEnding) +
                                      "/x");
  EXPECT_FALSE(FileSystemUtility::Write("save", "new"));
  EXPECT_EQ(FileSystemUtility::Read("save"), bytes);
  FileSystemUtility::getUserID = nullptr;

  // Pictures have whole paths. One outside the game's own folder is refused, and so is any other file.
  Texture texture;
  texture.width = texture.height = 1;
  texture.pixels = {1, 2, 3, 255};
  const std::string shot = FileSystemUtility::GetLocalPath() + "/shot.png";
  // The second save overwrites the first picture, and the second ClearTexture finds nothing to
  // delete, which is not an error.
  for (int i = 0; i < 2; ++i) FileSystemUtility::SaveTexture(texture, shot);
  FileSystemUtility::ClearTexture(shot);
  FileSystemUtility::ClearTexture(shot);
  EXPECT_FALSE(FileSystemUtility::Exist("shot.png"));
  // This file lies inside the game's folder, so it is refused for not being a picture, and its
  // bytes must be unchanged afterwards.
  const std::string save = folder / "local/%2E%2E%2Fann_1-x/save";
  EXPECT_THROW(FileSystemUtility::ClearTexture(save), std::runtime_error);
  EXPECT_THROW(FileSystemUtility::SaveTexture(texture, save), std::runtime_error);
  EXPECT_EQ(ReadFile(save), bytes);
  // The last path begins with the local folder as text but leads out of it through "..", so
  // comparing the beginnings of paths would not be enough.
  for (const std::string& path :
       {std::string("/etc/shot.png"), std::string("shot.png"), folder / "local/../content.orbel3d"})
    EXPECT_THROW(FileSystemUtility::ClearTexture(path), std::runtime_error) << path;

  ScriptState scripts([](std::string_view) { return std::nullopt; });
  scripts.Register(Types<FileSystemUtility>());
  scripts.RunText(R"(local files = Mordane.FileSystemUtility
    assert(files.Write("note", "a\0b") and files.Exist("note") and files.Read("note") == "a\0b"))",
                  "note.lua");
  EXPECT_EQ(ReadFile(folder / "local/note"), bytes);
}

TEST(Path, SavesPicturesToTheAlbumWithPermission) {
  TemporaryFolder folder;
  PhoneSystem::albumFolder = folder / "album";
  // Calls and permissions are static, so entries from earlier tests would spoil the count below,
  // and a stored permission could spare the request that is tested here.
  PhoneSystem::calls.clear();
  PhoneSystem::permissions.clear();
  auto texture = New<Texture>();
  texture->width = texture->height = 1;
  texture->pixels = {1, 2, 3, 255};

  PhoneSystem::answerToRequests = PhoneSystem::Permission::Denied;
  FileSystemUtility::SaveTextureToAlbum_Android("shot", *texture);
  // The answer to the permission request is handled in a posted task, so nothing can be checked
  // until the queue has run.
  MainThread::RunPosted();
  EXPECT_FALSE(std::filesystem::exists(folder / "album"));
  EXPECT_TRUE(PhoneSystem::calls.empty());

  PhoneSystem::answerToRequests = PhoneSystem::Permission::Granted;
  FileSystemUtility::SaveTextureToAlbum_Android("shot", *texture);
  MainThread::RunPosted();
  EXPECT_EQ(DecodePng(ReadFile(folder / "album/shot.png"))->pixels, texture->pixels);
  ASSERT_EQ(PhoneSystem::calls.size(), 1u);
  // On Android a new file is reported to the media scanner so that gallery programs can list it.
  // This happens once, and only after the picture was allowed and written.
  EXPECT_EQ(PhoneSystem::calls[0].method, "scanFile");
  EXPECT_EQ(PhoneSystem::calls[0].arguments, std::vector<std::string>{folder / "album/shot.png"});
}

#include "mordane/engine/files/File.h"
#include "mordane/host/SourceFolder.h"
#include "shared/ChatServer.h"
#include "shared/PlayedGame.h"

using namespace Mordane;

namespace {

TEST(OnlineExampleTest, LogsInSavesChatsAndListsFriends) {
  CloudServer cloud;
  ChatServer chat(cloud);
  cloud.friends["ann"] = {"bob", "cy"};
  cloud.online = {"cy"};
  const Mordane::TemporaryFolder folder;
  DovraMap settings = {{"serverUrl", cloud.http.Url()},
                       {"clientId", CloudServer::AppId},
                       {"clientToken", CloudServer::AppKey},
                       {"account", DovraMap{{"userId", "ann"}, {"sessionToken", CloudServer::SessionOf("ann")}}}};
  Mordane::WriteFile(folder / "settings.json", DovraValue(settings).ToJson());

  // Each game saves into a new folder, so the second game knows of the first only through the cloud.
  for (const std::string visit : {"1", "2"}) {
    const PlayedGame game(
        {SourceFolder() + "/examples/online", "--settings", folder / "settings.json", "--step-ms", "1"});
    EXPECT_EQ(game.printed, "Logged in as ann\nVisit " + visit +
                                "\nNick of ann: Hello, world\nName of bob is away\nName of cy is online\n"
                                "Logged out, with 0 friends and 0 messages left\n");
    EXPECT_EQ(game.complaints, "");
    EXPECT_EQ(game.exitCode, 0);
    ASSERT_EQ(cloud.saves.size(), 1u);
    EXPECT_EQ(cloud.saves[0].name + cloud.files[cloud.saves[0].fileId].bytes, visit + visit);
  }
  EXPECT_EQ(chat.history.size(), 2u);

  cloud.saves.clear();
  settings.Set("saveFolder", "settings.json");  // which is no folder
  Mordane::WriteFile(folder / "settings.json", DovraValue(settings).ToJson());
  const PlayedGame game(
      {SourceFolder() + "/examples/online", "--settings", folder / "settings.json", "--step-ms", "1"});
  EXPECT_EQ(game.printed, "Logged in as ann\nThe visit can't be saved: is the disk full?\n");
}

TEST(OnlineExampleTest, SaysWhatIsMissingWithoutSettings) {
  const PlayedGame game({SourceFolder() + "/examples/online"});
  EXPECT_TRUE(game.Prints("The login failed")) << game.printed << game.complaints;
  EXPECT_EQ(game.exitCode, 1);
}

}  // namespace

#include <filesystem>

#include "mordane/engine/files/File.h"
#include "mordane/host/SourceFolder.h"
#include "shared/PlayedGame.h"

using namespace Mordane;

namespace {

namespace fs = std::filesystem;

// Lists the examples that change the sample fight. An example with its own main.lua is another game, with its own test,
// and one without scripts is no game.
std::vector<std::string> ListFights() {
  std::vector<std::string> names;
  for (const auto& entry : fs::directory_iterator(SourceFolder() + "/examples"))
    if (fs::exists(entry.path() / "scripts") && !fs::exists(entry.path() / "scripts/main.lua"))
      names.push_back(entry.path().filename());
  std::ranges::sort(names);
  return names;
}

class ExampleTest : public ::testing::TestWithParam<std::string> {};

TEST_P(ExampleTest, FightsToItsEndWithAllItsSkillsAndNoComplaint) {
  const TemporaryFolder folder;
  WriteFile(folder / "settings.json", R"({"saveFolder": "saved"})");
  const PlayedGame game(
      {SourceFolder() + "/examples/" + GetParam(), "--steps", "6000", "--settings", folder / "settings.json"});
  EXPECT_EQ(game.complaints, "");
  EXPECT_EQ(game.exitCode, 0);
  EXPECT_TRUE(game.Prints(" hits ") && game.Prints(" win.\n") && !game.Prints(" never cast ")) << game.printed;
}

// Blessings ignore blows that have no skillType.
TEST_P(ExampleTest, BlessingsAnswerTheBlowsOfItsHero) {
  const TemporaryFolder folder;
  fs::copy(SourceFolder() + "/examples/" + GetParam(), folder.ToString(), fs::copy_options::recursive);
  const std::string script = folder / "scripts/changes.lua";
  WriteFile(script, Mordane::ReadFile(script) + "\nrequire('table_band')[1].blessings = { 'burn' }");
  const PlayedGame game({folder.ToString(), "--steps", "400"});
  EXPECT_TRUE(game.Prints("gets Burn from ")) << game.printed;
}
INSTANTIATE_TEST_SUITE_P(Examples, ExampleTest, ::testing::ValuesIn(ListFights()), [](const auto& example) {
  std::string name = example.param;
  std::erase(name, '-');  // a test's name can't have one
  return name;
});

TEST(ExampleFirstGameTest, CallsCubsShowsItsHealthInTwoLanguagesAndSaves) {
  const PlayedGame game({SourceFolder() + "/examples/first-game"});
  for (const char* part :
       {"Enter Cub 1, Cub 2", "Shield Bash hits", "This was game 1", "The badger's health: ", "獾的生命: "})
    EXPECT_TRUE(game.Prints(part)) << part << "\n" << game.printed;
}

TEST(ExampleFirstGameTest, TheStickMovesItsHero) {
  const TemporaryFolder folder;
  fs::copy(SourceFolder() + "/examples/first-game", folder.ToString(), fs::copy_options::recursive);
  const std::string script = folder / "scripts/changes.lua";
  WriteFile(script, Mordane::ReadFile(script) + R"(
    local Update = fighters[Badger].OnUpdate
    fighters[Badger].OnUpdate = function(hero) print("at " .. hero.character.Position.z) return Update(hero) end)");
  const PlayedGame game({folder.ToString(), "--steps", "30"});
  EXPECT_TRUE(game.Prints("at 0\n") && game.Prints("at 4.75\n")) << game.printed;
}

TEST(ExampleDogTest, HoldsButtonsRushesCastsHandsOffAndIsBlessed) {
  const PlayedGame game({SourceFolder() + "/examples/dog", "--steps", "600"});
  for (const char* part :
       {"gets Courage", "Spinning Rush", "Pounce hits", "Flurry hits", "Dust Devil hits", "Swing hits"})
    EXPECT_TRUE(game.Prints(part)) << part << "\n" << game.printed;
}

TEST(ExampleCowTest, ChargesPaysBreaksArmorAndStrikesBackInTheNameOfItsShell) {
  const PlayedGame game({SourceFolder() + "/examples/cow", "--steps", "600"});
  for (const char* part : {"Bull Charge hits", "Heavy Bash hits", "Stampede hits", "shield into its blow",
                           "gets Broken Armor", "Tough Shell hits", "calls its shields back"})
    EXPECT_TRUE(game.Prints(part)) << part << "\n" << game.printed;
}

TEST(ExampleBandTest, FormsUpIsThrownTiresAndCombines) {
  const PlayedGame game({SourceFolder() + "/examples/followers", "--steps", "1000"});
  for (const char* part : {"Wedge hits", "Shield Wall hits", "Shield Slam hits", "Circle hits", "Storm Posts hits",
                           "gets Thrown", "is worn out", "is back on its feet", "Enter Mastiff", "Maul hits"})
    EXPECT_TRUE(game.Prints(part)) << part << "\n" << game.printed;
}

TEST(HeroInTurnTest, TheEndTellsWhatItNeverCast) {
  const TemporaryFolder folder;
  WriteFile(folder / "scripts/changes.lua",
            "require('table_fighter')[1].inTurn = true require('table_skill')[105].when = function() end");
  const PlayedGame game({folder.ToString(), "--quiet"});
  EXPECT_TRUE(game.Prints("The Dog never cast Whirlwind.") && !game.Prints("never cast Swing")) << game.printed;
}

}  // namespace

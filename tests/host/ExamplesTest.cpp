#include <filesystem>

#include "engine/files/File.h"
#include "game/PlayedGame.h"
#include "host/SourceFolder.h"

namespace {

namespace fs = std::filesystem;

// Lists the examples that change the sample fight. An example with its own main.lua is another game, with its own test.
std::vector<std::string> ListFights() {
  std::vector<std::string> names;
  for (const auto& entry : fs::directory_iterator(SourceFolder() + "/examples"))
    if (entry.is_directory() && !fs::exists(entry.path() / "scripts/main.lua"))
      names.push_back(entry.path().filename());
  std::ranges::sort(names);
  return names;
}

class ExampleTest : public ::testing::TestWithParam<std::string> {};

TEST_P(ExampleTest, FightsToItsEndWithAllItsSkillsAndNoComplaint) {
  const PlayedGame game({SourceFolder() + "/examples/" + GetParam(), "--steps", "6000"});
  EXPECT_EQ(game.complaints, "");
  EXPECT_EQ(game.exitCode, 0);
  EXPECT_TRUE(game.Prints(" hits ") && game.Prints(" win.\n") && !game.Prints(" never cast ")) << game.printed;
}
INSTANTIATE_TEST_SUITE_P(Examples, ExampleTest, ::testing::ValuesIn(ListFights()),
                         [](const auto& example) { return example.param; });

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
  const engine::TemporaryFolder folder;
  engine::WriteFile(folder / "scripts/changes.lua",
                    "require('table_fighter')[1].inTurn = true require('table_skill')[105].when = function() end");
  const PlayedGame game({folder.ToString(), "--quiet"});
  EXPECT_TRUE(game.Prints("The Dog never cast Whirlwind.") && !game.Prints("never cast Swing")) << game.printed;
}

}  // namespace

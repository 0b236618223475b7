#include "host/Play.h"

TEST(PlayOptionsTest, ReadsTheCommandLine) {
  const PlayOptions options =
      PlayOptions::Parse({"--steps", "20", "my/fight", "--step-ms", "10", "--real-time", "--quiet", "--seed", "7"});
  EXPECT_EQ(options.content, "my/fight");
  EXPECT_EQ(options.steps, 20);
  EXPECT_EQ(options.stepMilliseconds, 10);
  EXPECT_TRUE(options.isRealTime);
  EXPECT_TRUE(options.isQuiet);
  EXPECT_EQ(options.seed, 7);
}

TEST(PlayOptionsTest, NamesWhatItDoesNotUnderstand) {
  const std::pair<std::vector<std::string>, std::string> cases[] = {
      {{"--fast"}, "--fast"},          {{"--steps"}, "--steps"},      {{"--steps", "many"}, "\"many\""},
      {{"--steps", "12x"}, "\"12x\""}, {{"--step-ms", "0"}, "\"0\""}, {{"--seed", "99999999999"}, "\"99999999999\""},
      {{"one", "another"}, "another"},
  };
  for (const auto& [arguments, culprit] : cases) {
    try {
      PlayOptions::Parse(arguments);
      ADD_FAILURE() << culprit;
    } catch (const std::runtime_error& error) {
      EXPECT_NE(std::string(error.what()).find(culprit), std::string::npos) << error.what();
    }
  }
}

#include "Common.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/files/File.h"
#include "mordane/host/Play.h"

using namespace Mordane;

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
      {{"--fast"}, "--fast"},          {{"--steps"}, "--steps"},          {{"--steps", "many"}, "\"many\""},
      {{"--steps", "12x"}, "\"12x\""}, {{"--step-ms", "0"}, "\"0\""},     {{"--seed", "1000001"}, "\"1000001\""},
      {{"one", "another"}, "another"}, {{"--start", "slow"}, "\"slow\""},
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

// Each case plays a content folder with the given main.lua to its end.
TEST(PlayTest, PlaysAFolderOfScripts) {
  struct Case {
    const char* name;
    const char* script;
    int exitCode;
    const char* printed;
    const char* error;  // a part of the reported error
  };
  const Case cases[] = {
      {"a game that quits",
       R"(local State = require "state"
          local Flow = State { frames = 0 }
          function Flow:Update()
            self.frames = self.frames + 1
            if self.frames == 3 then Mordane.GameMain.QuitGame(7) end
          end
          function Flow:LateUpdate() print(self.frames) end
          function OnApplicationQuit() print(require("helper").Farewell()) end
          function main()
            local states = Mordane.GameStateManager.Instance
            states:AddLuaState(4, Flow)
            states:SwitchState(4)
            print(states.CurrentStateID)
          end)",
       7, "4\n1\n2\n3\nGood night\n", ""},
      {"an error at the start", "function main() local t; t.x = 1 end", 1, "",
       "main.lua:1: attempt to index local 't'"},
      {"an error in a module", "require 'broken' function main() end", 1, "", "broken"},
      {"a missing module", "require 'hreo' function main() end", 1, "", "'hreo'"},
      {"no main function", "print 'hello'", 1, "hello\n", "\"main\""},
      {"a misspelled state",
       "function main() Mordane.GameStateManager.Instance:AddLuaState(1, Flwo) Mordane.GameMain.QuitGame() end", 1, "",
       "main.lua:1: GameStateManager:AddLuaState: a state needs a table"},
      {"nothing to do and no end", "function main() print 'hello' end", 1, "hello\n", "did not quit"},
      {"an error while it quits",
       "local Flow = require('state') { Update = function() Mordane.GameMain.QuitGame() error 'late' end }"
       "function main() local s = Mordane.GameStateManager.Instance s:AddLuaState(1, Flow) s:SwitchState(1) end",
       0, "", "main.lua:1: late"},
      {"a fighter who comes when all is over",
       "function OnApplicationQuit() local event = Mordane.EventParameter.New()"
       "  event.Character1 = Mordane.CharacterManager.CreateCharacter(1, 1, 1)"
       "  Mordane.EventSystem.SendEvent(4001, event) print 'late' end "
       "function main() Mordane.GameMain.BindCsToLua() Mordane.GameMain.QuitGame() end",
       0, "late\n", ""},
      {"an error in every frame",
       "local Flow = require('state') { Update = function() error 'lost' end }"
       "function main() local s = Mordane.GameStateManager.Instance s:AddLuaState(1, Flow) s:SwitchState(1) end",
       1, "", "main.lua:1: lost"},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    const TemporaryFolder folder;
    WriteFile(folder / "scripts/main.lua", c.script);
    WriteFile(folder / "scripts/tools/helper.lua", "return { Farewell = function() return 'Good night' end }");
    WriteFile(folder / "scripts/tools/broken.lua", "return = 1");
    PlayOptions options;
    options.content = folder.ToString();
    ::testing::internal::CaptureStdout();
    std::string errors;
    const LogListener before = SetLogListener([&](LogLevel, std::string_view message) { errors += message; });
    int exitCode = -1;
    try {
      exitCode = Play(options);
    } catch (const std::exception& error) {
      exitCode = 1;
      errors += error.what();
    }
    SetLogListener(before);
    std::fflush(stdout);
    EXPECT_EQ(::testing::internal::GetCapturedStdout(), c.printed);
    EXPECT_NE(errors.find(c.error), errors.npos) << errors;
    EXPECT_EQ(exitCode, c.exitCode);
  }
}

#include <map>
#include <sstream>

#include "mordane/engine/files/File.h"
#include "shared/PlayedGame.h"

namespace {

PlayedGame PlayWith(const std::string& changes, const char* steps = "6000") {
  const Mordane::TemporaryFolder folder;
  Mordane::WriteFile(folder / "scripts/changes.lua", changes);
  return PlayedGame({folder.ToString(), "--steps", steps});
}

// For each blessing, lists the names that appear in the log when the blessing works. They are the names of the skills
// and buffs in the blessing's file. Buffs that the blessing gives at the start are listed only if there is nothing
// else.
std::map<std::string, std::vector<std::string>> ListBlessings() {
  const PlayedGame game = PlayWith(R"(
    local Rows = require "rows"
    for blessing, gifts in pairs(Rows.tables.table_blessing) do
      local given, names = {}, {}
      for _, gift in ipairs(gifts) do given[Rows.tables.table_buff[gift.buff].name or ""] = true end
      for _, kind in ipairs { "table_skill", "table_buff" } do
        for id, row in pairs(Rows.tables[kind]) do
          if Rows.files[kind][id] == Rows.files.table_blessing[blessing] and row.name and not given[row.name] then
            names[row.name] = true
          end
        end
      end
      for name in pairs(next(names) and names or given) do print("blessing " .. blessing .. " " .. name) end
    end)",
                                   "2");
  std::map<std::string, std::vector<std::string>> blessings;
  std::istringstream lines(game.printed);
  for (std::string word, blessing, name; lines >> word;)
    if (word == "blessing" && lines >> blessing && lines.ignore() && std::getline(lines, name) && !name.empty())
      blessings[blessing].push_back(name);
  return blessings;
}

TEST(BlessingsTest, EachChangesTheSampleFightAndIsNamedInItsLog) {
  const auto blessings = ListBlessings();
  ASSERT_TRUE(blessings.contains("angry") && blessings.contains("knockback"));
  const PlayedGame unblessed = PlayWith("");
  for (const auto& [blessing, names] : blessings) {
    SCOPED_TRACE(blessing);
    const PlayedGame game = PlayWith("require('table_band')[1].blessings = {'" + blessing + "'}");
    EXPECT_EQ(game.complaints, "");
    EXPECT_EQ(game.exitCode, 0);
    EXPECT_TRUE(game.Prints(" win.\n")) << game.printed;
    EXPECT_TRUE(game.printed != unblessed.printed);
    EXPECT_TRUE(std::ranges::any_of(names, [&](const std::string& name) { return game.Prints(name); })) << game.printed;
  }
}

}  // namespace

#include <regex>

#include "Common.h"
#include "host/api/ScriptApi.h"
#include "host/api/SourceComments.h"
#include "start/LuaBinder.h"

using namespace Mordane;

namespace {

bool Has(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

TEST(ScriptApiTest, ExplainsEachClassThatScriptsSeeAndEachTypeThatItNames) {
  const std::string all = ListScriptApi("");
  for (const TypeInfo* type : LuaBinder::VisibleTypes())
    EXPECT_TRUE(Has(all, fmt::format("\n{}.{}", type->module, type->name))) << type->name;

  std::set<std::string> missing;
  const std::regex named(R"([:({ ]([A-Z]\w*(?:\.\w+)?)[?,)}\n]|: ([A-Z]\w*(?:\.\w+)?)  --)");
  std::istringstream lines(all);
  for (std::string line; std::getline(lines, line);) {
    if (!line.starts_with("  ")) continue;
    line = line.substr(0, line.find("  -- ")) + "\n";
    for (std::sregex_iterator one(line.begin(), line.end(), named), end; one != end; ++one)
      if (!Has(all, "." + (*one)[1].str() + "\n") && !Has(all, "." + (*one)[1].str() + ",") &&
          !Has(all, "." + (*one)[1].str() + "  --"))
        missing.insert((*one)[1]);
  }
  EXPECT_EQ(fmt::format("{}", fmt::join(missing, " ")), "");
}

TEST(ScriptApiTest, AWordFindsClassesAndMembers) {
  const std::pair<const char*, const char*> cases[] = {
      {"gamemain", "\nMordane.GameMain  -- The start object"},
      {"timescale", "  Mordane.GameMain.SetTimeScale(priority: integer, timeScale: number)  -- The highest priority"},
      {"GetCharacter", "  battle:GetCharacter(characterID: integer): Character?"},
      {"GetInt", "  Engine.Preferences.GetInt(key: string, otherwise: integer?): integer\n"},
      {"AddValueListener", "  slider:AddValueListener(hear: function(number)): integer\n"},
      {"camp", "  character.CharacterCamp: integer"},
  };
  for (const auto& [word, line] : cases) EXPECT_TRUE(Has(ListScriptApi(word), line)) << word << ListScriptApi(word);
  EXPECT_FALSE(Has(ListScriptApi("timescale"), "QuitGame"));
  EXPECT_EQ(ListScriptApi("no such thing"), "");
}

TEST(ScriptApiTest, CommentsStandAboveOrBesideTheirMember) {
  std::string all;
  for (const auto& [name, parameters, text, source] : JoinComments(ReadComments(R"(
// A fighter.
// He fights.
class Fighter : public Counted {
 public:
  int health = 5, shield{};  // both in points,
                             // never below 0
  // Not of the next one.

  void Plain();
  // Casts a skill.
  bool Cast(int id, const std::function<void(int, bool)>& done = {});  // false if refused
  int GetID() const { return "}"[0]; }  // its key

  struct Bag {
    int size;  // in places
  };
};  // class Fighter
DESCRIBE_CLASS(Fighter)
DESCRIBE(Fighter::Bag, size)
SCRIPT_CLASS(Fighter, FIELD(health), READ_ONLY(ID), OPERATION(Cast),
             FUNCTION("Heal", [](Fighter& self, int by) { self.health += by; }))
)")))
    all += fmt::format("{}({}) {}\n", name, parameters, text);
  EXPECT_EQ(all,
            "Fighter() A fighter. He fights.\n"
            "Fighter.health() both in points, never below 0\n"
            "Fighter.shield() both in points, never below 0\n"
            "Fighter.Cast(id, done) Casts a skill. false if refused\n"
            "Fighter.GetID() its key\n"
            "Fighter.Bag.size() in places\n"
            "Fighter.ID() its key\n"
            "Fighter.Heal(self, by) \n");
}

}  // namespace

/*
 * Compares the names that scripts see with two text lists. NamesOf reads type names by section,
 * and the list of members is read word by word. IsTrue asks a live script state, while HasMember
 * and the test of columns walk the TypeInfo records down to their bases. The test of batches makes
 * a script state of its own, because it has to look between BindFirst and BindSecond.
 */
#include <fstream>
#include <regex>
#include <sstream>

#include "mordane/engine/files/File.h"
#include "mordane/host/SourceFolder.h"
#include "mordane/start/LuaBinder.h"
#include "shared/FightFixture.h"
#include "shared/RandomRecords.h"

// Games rely on the names in ScriptTypes.txt and ScriptMembers.txt.
namespace Mordane {
namespace {

std::vector<std::string> NamesOf(const std::string& section) {
  std::ifstream file(SourceFolder() + "/tests/start/ScriptTypes.txt");
  std::vector<std::string> names;
  bool isWithin = false;
  for (std::string line; std::getline(file, line);) {
    if (line.starts_with('#')) {
      // The colon is part of the match, so that asking for "hidden" doesn't also return the names
      // under "# hidden-retired:".
      isWithin = line.starts_with("# " + section + ":");
    } else if (isWithin) {
      std::istringstream words(line);
      for (std::string name; words >> name;) names.push_back(name);
    }
  }
  // A misspelt or empty section must fail here, since a caller's loop over no names would pass
  // without checking anything.
  EXPECT_FALSE(names.empty()) << section;
  return names;
}

// The inner pcall returns a success flag and then the value, and select(2, ...) takes the latter.
// If the expression raises an error, that value is the error itself, which doesn't equal true, so
// a missing type counts as false instead of ending the test.
bool IsTrue(ScriptState& scripts, const std::string& expression) {
  scripts.RunText(
      fmt::format("function Answer() return select(2, pcall(function() return {} end)) == true end", expression),
      "test");
  return CallScript<bool>("Answer");
}

TEST(ScriptTypes, ComeInTwoBatches) {
  ScriptState scripts([](std::string_view) { return std::nullopt; });
  LuaBinder::BindFirst(scripts);
  for (const std::string& name : NamesOf("first")) EXPECT_TRUE(IsTrue(scripts, name + " ~= nil")) << name;
  // Without this check, a name bound too early would go unnoticed, as it exists after the second
  // batch anyway.
  for (const std::string& name : NamesOf("second")) EXPECT_FALSE(IsTrue(scripts, name + " ~= nil")) << name;
  LuaBinder::BindSecond(scripts);
  for (const std::string& name : NamesOf("second")) EXPECT_TRUE(IsTrue(scripts, name + " ~= nil")) << name;
}

// Looks the member up in the lists that fill the scripts' tables. Most classes need a whole world around them, so this
// test cannot create their objects.
bool HasMember(const TypeInfo& type, std::string_view name, bool isStatic, bool isWritten) {
  // Fields belong to objects and count as writable. Properties decide by CanBeSet, and an
  // operation can't be written at all.
  for (const FieldInfo& field : type.members.fields)
    if (field.name == name && !isStatic) return true;
  for (const PropertyInfo& property : type.members.properties)
    if (property.name == name && property.isStatic == isStatic) return property.CanBeSet() || !isWritten;
  for (const OperationInfo& operation : type.members.operations)
    if (operation.name == name && operation.isStatic == isStatic) return !isWritten;
  return type.base && name != "New" && HasMember(*type.base, name, isStatic, isWritten);
}

TEST(ScriptTypes, HaveTheMembersThatGamesRelyOn) {
  LuaBinder::RegisterAllTypes();
  std::istringstream words(ReadFile(SourceFolder() + "/tests/start/ScriptMembers.txt"));
  std::string owner;
  for (std::string word; words >> word;) {
    if (word == "#") {
      std::getline(words, word);
    } else if (word.ends_with('.') || word.ends_with(':')) {
      owner = word;
    } else {
      const TypeInfo* const type = FindType(owner.substr(0, owner.size() - 1));
      ASSERT_TRUE(type) << owner;
      EXPECT_TRUE(HasMember(*type, word.substr(0, word.find('=')), owner.ends_with('.'), word.ends_with('=')))
          << owner << word;
    }
  }
  EXPECT_FALSE(owner.empty());
}

using ScriptKinds = FightFixture;
TEST_F(ScriptKinds, EachRecordIsKnownAndFindsItsMember) {
  TypeList unlisted = AllKinds();
  const struct {
    const char* section;
    bool canBeMade, hasMember;
  } cases[] = {
      {"kinds", true, true}, {"retired", true, false}, {"hidden", false, true}, {"hidden-retired", false, false}};
  for (const auto& [section, canBeMade, hasMember] : cases)
    for (const std::string& name : NamesOf(section)) {
      EXPECT_TRUE(FindType(name)) << name;
      EXPECT_EQ(IsTrue(*scripts, "Mordane." + name + ".New() ~= nil"), canBeMade) << name;
      // std::erase returns how many entries it removed, so 1 matches true and 0 matches false. A
      // name listed twice under "kinds" fails the second time. What stays in the list afterwards
      // has no line in the text file.
      EXPECT_EQ(std::erase(unlisted, FindType(name)), hasMember) << name;
    }
  for (const TypeInfo* kind : unlisted)
    ADD_FAILURE() << kind->name << " is missing among the kinds in tests/start/ScriptTypes.txt";
}

// As plain numbers, they would not be checked when a game starts.
TEST_F(ScriptKinds, ColumnsThatReferToRowsHaveTheTypesOfRowIDs) {
  // The whole name has to match, in either case and with an optional final s: "nextSkillId" and
  // "BuffIDs" do, "skillIdle" doesn't.
  const std::regex reference(".*(skill|buff|bullet|exp)ids?", std::regex::icase);
  for (const TypeInfo* kind : AllKinds())
    for (const TypeInfo* type = kind; type; type = type->base)
      for (const FieldInfo& field : type->members.fields)
        EXPECT_FALSE((field.type == &ValueTypeOf<int> || field.type == &ValueTypeOf<List<int>>) &&
                     std::regex_match(std::string(field.name), reference))
            << kind->name << '.' << field.name;
}

}  // namespace
}  // namespace Mordane

/*
 * Checks the member names in ScriptMembers.txt against the registered types. The text is read word
 * by word: a word ending in a dot or colon becomes the current owner, and the words after it are
 * looked up in that type by HasMember. RegisterAllTypes runs before the lookups.
 */
#include <sstream>

#include "Common.h"
#include "engine/File.h"
#include "host/SourceFolder.h"
#include "start/LuaBinder.h"

namespace Mordane {
namespace {

// In the lists from which the scripts' tables are filled: most classes can't be made without a world around them.
bool HasMember(const TypeInfo& type, std::string_view name, bool ofClass, bool isWritten) {
  for (const FieldInfo& field : type.members.fields)
    if (field.name == name && !ofClass) return true;
  for (const PropertyInfo& property : type.members.properties)
    if (property.name == name && property.ofClass == ofClass) return property.set || !isWritten;
  for (const OperationInfo& operation : type.members.operations)
    if (operation.name == name && operation.ofClass == ofClass) return !isWritten;
  // A derived type answers before its base does, and "New" is not inherited: a type must list its
  // own.
  return type.base && name != "New" && HasMember(*type.base, name, ofClass, isWritten);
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
      // The last character of the owner marks class members (dot) or object members (colon) and
      // isn't part of the type's name. A word like "x=" asks for a member x that scripts can
      // write.
      const TypeInfo* const type = FindType(owner.substr(0, owner.size() - 1));
      ASSERT_TRUE(type) << owner;
      EXPECT_TRUE(HasMember(*type, word.substr(0, word.find('=')), owner.ends_with('.'), word.ends_with('=')))
          << owner << word;
    }
  }
  EXPECT_FALSE(owner.empty());
}

}  // namespace
}  // namespace Mordane

#include <sstream>

#include "mordane/engine/Log.h"
#include "mordane/engine/files/File.h"
#include "mordane/engine/render/Screen.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/foundation/GameMain.h"
#include "mordane/host/SourceFolder.h"
#include "shared/FightFixture.h"

namespace Mordane {
namespace {

// Calls the members that scripts can see, with arguments of all kinds. An error is fine, a crash is not. With the
// sanitizers on, the test also finds unchecked arguments. The random choices are the same in every run.
class AnyCallTest : public FightFixture {
 protected:
  ~AnyCallTest() override {
    Screen::SetResolution(width, height, false);
    GameMain::RevertTimeScale(std::numeric_limits<int>::max());
  }
  void SetUp() override {
    Hero();
    Monster({0, 0, 2});
    scripts->RunText(ReadFile(SourceFolder() + "/tests/start/AnyCall.lua"), "AnyCall.lua");
  }

  const int width = Screen::GetWidth(), height = Screen::GetHeight();
};

TEST_F(AnyCallTest, NoCallOfAScriptCrashes) {
  std::istringstream classes(CallScript<std::string>("Classes"));
  int count = 0;
  for (std::string path; classes >> path;) {
    const TypeInfo* type = FindType(path.substr(path.find('.') + 1));
    if (!type) continue;  // this is a module inside a module, not a class
    ++count;
    Lua(fmt::format("Make({})", path));
    const auto use = [&](const char* member, bool isOfClass) {
      Lua(fmt::format("Use({}, '{}', '{}', {})", path, type->name, member, isOfClass));
    };
    for (const FieldInfo& field : type->members.fields) use(field.name, false);
    for (const PropertyInfo& property : type->members.properties) use(property.name, false);
    for (const OperationInfo& operation : type->members.operations) use(operation.name, operation.isStatic);
    World::Step(0.05f);
    Guard("battle", [&] { battle().Update(); });
  }
  EXPECT_GT(count, 100);
}

}  // namespace
}  // namespace Mordane

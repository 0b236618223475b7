#include <sstream>

#include "mordane/engine/Log.h"
#include "mordane/engine/render/Screen.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/foundation/GameMain.h"
#include "shared/FightFixture.h"

namespace Mordane {
namespace {

// Calls the members that scripts can see, with arguments of all kinds. An error is fine, a crash is not. With the
// sanitizers on, the test also finds unchecked arguments. The random choices are the same in every run.
class AnyCallTest : public FightTest {
 protected:
  ~AnyCallTest() override {
    Screen::SetResolution(width, height, false);
    GameMain::RevertTimeScale(std::numeric_limits<int>::max());
  }
  void SetUp() override {
    Hero();
    Monster({0, 0, 2});
    Lua(R"(
      local state, objects = 1, Mordane.Battle.Instance:GetAllCharactersByList()
      local function Dice(sides)
        state = state * 16807 % 2147483647
        return state % sides + 1
      end
      local function Keep(value)
        if type(value) == "userdata" then objects[#objects < 200 and #objects + 1 or Dice(200)] = value end
      end
      local plain = { -1, 0, 1, 1.5, 0/0, 2^31 - 1, 2^60, true, "", "x", {}, { x = 1, y = 2, z = 3 } }
      local function Any()
        local pick = Dice(#plain + 10)
        if pick <= #plain then return plain[pick] end
        if pick == #plain + 1 then return nil end
        if pick == #plain + 2 then return function() return Any() end end
        return objects[Dice(#objects)]
      end
      local function ObjectOf(class)
        for _ = 1, 50 do
          local object = objects[Dice(#objects)]
          if getmetatable(object) == class then return object end
        end
        return objects[Dice(#objects)]
      end
      for _, character in ipairs { unpack(objects) } do
        for _, part in ipairs(character.sceneObject.components) do Keep(part) end
      end

      function Classes()
        local names = {}
        for _, module in ipairs { "Engine", "Corvane", "Mordane" } do
          for name, class in pairs(_G[module]) do
            local reachesOut = name == "FileSystemUtility" or name == "WebRequest"
            if type(class) == "table" and not reachesOut then names[#names + 1] = module .. "." .. name end
          end
        end
        table.sort(names)
        return table.concat(names, " ")
      end
      function Make(class)
        pcall(function() Keep(class.Instance) end)
        for _, first in ipairs { {}, Any(), Any() } do pcall(function() Keep(class(first, Any())) end) end
      end
      function Use(class, name, member, isOfClass)
        for count = 0, 9 do
          local arguments = {}
          for i = 1, count % 5 do arguments[i] = Any() end
          pcall(function()
            if isOfClass then return Keep(class[member](unpack(arguments, 1, count % 5))) end
            local object = ObjectOf(name)
            if type(object[member]) ~= "function" then object[member] = Any() end
            Keep(object[member](object, unpack(arguments, 1, count % 5)))
          end)
        end
      end)");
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

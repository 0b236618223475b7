#include "Common.h"
#include "mordane/characters/Character.h"
#include "mordane/characters/CharacterManager.h"
#include "mordane/characters/EventSystem.h"
#include "mordane/engine/objects/World.h"
#include "mordane/engine/script/ScriptState.h"
#include "mordane/foundation/Singleton.h"

using namespace Mordane;

namespace {

class EventSystemTest : public testing::Test {
 protected:
  void TearDown() override {
    World::Clear();
    Mordane::Corvane::ResetSingletons();
    Counted::EmptyBin();
  }

  // A listener that notes its name and value1; `first` runs in its first call.
  int Listen(int eventType, const std::string& name, std::function<void()> first = nullptr) {
    return EventSystem::AddListener(eventType, [this, name, first](EventParameter* parameter) mutable {
      log += name + (parameter ? std::to_string(parameter->value1) : "-") + " ";
      if (const auto run = std::exchange(first, nullptr)) run();
    });
  }
  std::string Take() { return std::exchange(log, {}); }

  std::string log;
};

TEST_F(EventSystemTest, ListenersHearEachValueOfNestedSends) {
  Listen(3001, "P", [&] {
    EventSystem::SendEvent(3001, 6);
    EventSystem::SendEvent(3002, 9);
    Listen(3001, "R");  // waits for the next send
  });
  const int q = Listen(3001, "Q");
  EventSystem::SendEvent(3001, 5);
  EXPECT_EQ(Take(), "P5 P6 Q6 Q5 ");
  EventSystem::SendEvent(3001);
  EXPECT_EQ(Take(), "P- Q- R- ");

  EventSystem::RemoveListener(3001, q);
  EventSystem::SendEvent(3001, 1);
  EXPECT_EQ(Take(), "P1 Q1 R1 ");
  World::Step(0.05f);
  EventSystem::SendEvent(3001, 2);
  EXPECT_EQ(Take(), "P2 R2 ");

  EventSystem::ClearListeners(3001);
  Listen(3001, "S");
  World::Step(0.05f);
  EventSystem::SendEvent(3001, 3);
  EXPECT_EQ(Take(), "S3 ");
}

TEST_F(EventSystemTest, ThePayloadIsSharedAndFilledByKind) {
  EventParameter* heard = nullptr;
  EventSystem::AddListener(EventType::AddCharacter, [&](EventParameter* parameter) { heard = parameter; });
  Fighter &green = CharacterManager::CreateCharacter(0, 1, 1), &red = CharacterManager::CreateCharacter(0, 2, 1);
  EventSystem::SendEvent(EventType::AddCharacter, green, red);
  EventSystem::SendEvent(EventType::AddCharacter, "name", 7, 8);
  ASSERT_EQ(heard, &EventSystem::GetDefaultParameter());
  EXPECT_EQ(heard->Character1, &green);  // left from the first send
  EXPECT_EQ(heard->Character2, &red);
  EXPECT_EQ(heard->StringValue1, "name");
  EXPECT_EQ(heard->value1, 7);
  EXPECT_EQ(heard->value2, 8);
}

// A send that fails keeps the shared payload in use until the next send of the same event.
TEST_F(EventSystemTest, AnErrorOfAListenerEndsTheSend) {
  std::vector<EventParameter*> heard;
  const auto note = [&](EventParameter* parameter) { heard.push_back(parameter); };
  EventSystem::AddListener(1, [&](EventParameter* parameter) {
    note(parameter);
    if (parameter->value1 == 0) throw std::runtime_error("no");
  });
  EventSystem::AddListener(1, note);
  EventSystem::AddListener(2, note);
  EXPECT_THROW(EventSystem::SendEvent(1, 0), std::runtime_error);
  ASSERT_EQ(heard.size(), 1u);
  EventSystem::SendEvent(2, 1);
  EventSystem::SendEvent(1, 1);
  EventSystem::SendEvent(2, 1);
  const EventParameter* shared = &EventSystem::GetDefaultParameter();
  ASSERT_EQ(heard.size(), 5u);
  EXPECT_EQ(heard[0], shared);
  EXPECT_NE(heard[1], shared);
  EXPECT_NE(heard[2], shared);
  EXPECT_EQ(heard[4], shared);
}

// Each case has a call that sends an event, and what two listeners then hear. The first listener is a plain function,
// the second a method of a table.
TEST_F(EventSystemTest, ScriptsSendAndListen) {
  ScriptState scripts([](std::string_view) { return std::nullopt; });
  scripts.Register(Types<EventSystem, EventParameter, Fighter>());
  Character& hero = CharacterManager::CreateCharacter(9, 1, 1);
  scripts.RunText(R"(
    local Events, Parameter = Mordane.EventSystem, Mordane.EventParameter
    local heard = {}
    local function tell(p)
      if not p then return "nothing" end
      return table.concat({p.Value, p.Value2, p.value3, p.Value4, p.GreenLeader and p.GreenLeader.CharacterConfigID or "-",
          p.RedLeader and "red" or "-", p.LuaParam1 and p.LuaParam1.name or "-", p.LuaParam2 and p.LuaParam2.name or "-",
          p.StringValue1}, " ")
    end
    Events.AddListener(7, function(p) heard[#heard + 1] = tell(p) end)
    assert(not pcall(function() Events.DefaultParameter.Character1 = {} end))  -- only the game makes a character
    local handle = Events.AddListener(7, {name = "ear"}, function(self, p) heard[#heard + 1] = self.name end)
    function send(...)
      heard = {}
      local p = Events.DefaultParameter
      p.value1, p.value2, p.value3, p.value4, p.Character1, p.Character2 = 0, 0, 0, 0, nil, nil
      p.LuaParam1, p.LuaParam2, p.StringValue1 = nil, nil, ""
      Events.SendEvent(7, ...)
      return table.concat(heard, ";")
    end
    function remove() Events.RemoveListener(7, handle) end
    a, b = {name = "a"}, {name = "b"}
  )",
                  "listeners");
  const std::pair<const char*, const char*> cases[] = {
      {"send()", "nothing;ear"},
      {"send(1)", "1 0 0 0 - - - - ;ear"},
      {"send(1, 2, 3, 4)", "1 2 3 4 - - - - ;ear"},
      {"send(hero)", "0 0 0 0 9 - - - ;ear"},
      {"send(hero, 5)", "5 0 0 0 9 - - - ;ear"},
      {"send(hero, hero)", "0 0 0 0 9 red - - ;ear"},
      {"send(a)", "0 0 0 0 - - a - ;ear"},
      {"send(a, b, 6)", "6 0 0 0 - - a b ;ear"},
      {"send('text', 3)", "3 0 0 0 - - - - text;ear"},
      {"send(Mordane.EventParameter(hero, 3, 4))", "3 4 0 0 9 - - - ;ear"},
  };
  for (const auto& [call, result] : cases) {
    scripts.RunText(std::string("function case(hero) return ") + call + " end", "case");
    EXPECT_EQ(CallScript<std::string>("case", hero), result) << call;
  }
  CallScript("remove");
  World::Step(0.05f);
  EXPECT_EQ(CallScript<std::string>("send"), "nothing");
}

}  // namespace

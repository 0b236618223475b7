#include "Common.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/objects/SceneObject.h"
#include "mordane/engine/objects/World.h"
#include "mordane/engine/tasks/Routine.h"

using namespace Mordane::Engine;

namespace {

constexpr const char* ScriptModule(const void*) { return "Test"; }
using Mordane::Engine::TypeInfoOf;

std::vector<std::string> notes;
void Note(const std::string& what) { notes.push_back(what + " " + std::to_string(Time::frame)); }

struct Host : Component {
  std::function<void()> onUpdate, onFixedUpdate, onLateUpdate;
  static void Run(std::function<void()>& once) {
    if (const auto action = std::exchange(once, nullptr)) action();
  }
  void Update() override { Run(onUpdate); }
  void FixedUpdate() override { Run(onFixedUpdate); }
  void LateUpdate() override { Run(onLateUpdate); }
};
DESCRIBE(Host)

struct RoutineTest : testing::Test {
  RoutineTest() { notes.clear(); }
  ~RoutineTest() override { World::Clear(); }
  static Host& MakeHost() {
    World::Clear();  // sets the count of frames to 0
    return SceneObject::Create("host").AddComponent<Host>();
  }
  Host& host = MakeHost();
  static void Steps(int count, float seconds = 0.1f) {
    while (count-- > 0) World::Step(seconds);
  }
};

using Notes = std::vector<std::string>;

// Waits several times in the same way. Notes its start and the end of each wait.
Routine Repeat(std::string name, Routine::Wait (*wait)(), int times) {
  Note(name);
  while (times-- > 0) {
    co_await wait();
    Note(name);
  }
}

}  // namespace

TEST_F(RoutineTest, NextFrameEndsInTheNextFrameWhereverItBegan) {
  StartRoutine(Repeat("before", NextFrame, 1));
  EXPECT_EQ(notes, Notes{"before 0"});
  Steps(1);
  notes.clear();
  host.onFixedUpdate = [] { StartRoutine(Repeat("fixed", NextFrame, 1)); };
  host.onUpdate = [] { StartRoutine(Repeat("update", NextFrame, 1)); };
  host.onLateUpdate = [] { StartRoutine(Repeat("late", NextFrame, 1)); };
  Steps(1);
  EXPECT_EQ(notes, (Notes{"fixed 2", "update 2", "late 2"}));
  notes.clear();
  Steps(2);
  EXPECT_EQ(notes, (Notes{"fixed 3", "update 3", "late 3"}));
}

TEST_F(RoutineTest, EndOfFrameRoutinesRunInOrderOfStartOncePerFrame) {
  StartRoutine(Repeat("a", EndOfFrame, 2));
  host.onUpdate = [] { StartRoutine(Repeat("b", EndOfFrame, 2)); };
  Steps(1);
  EXPECT_EQ(notes, (Notes{"a 0", "b 1", "a 1", "b 1"}));
  notes.clear();
  Steps(2);
  EXPECT_EQ(notes, (Notes{"a 2", "b 2"}));
}

TEST_F(RoutineTest, WaitsForScaledAndRealSeconds) {
  Time::scale = 0.5f;
  StartRoutine(Repeat("scaled", [] { return Seconds(0.5f); }, 1));
  StartRoutine(Repeat("real", [] { return RealSeconds(0.5f); }, 2));
  Steps(10);
  EXPECT_EQ(notes, (Notes{"scaled 0", "real 0", "real 5", "scaled 10", "real 10"}));
}

TEST_F(RoutineTest, WaitsForAnotherRoutineWithoutLosingAFrame) {
  const auto outer = []() -> Routine {
    const RoutineHandle inner = StartRoutine(Repeat("inner", NextFrame, 2));
    co_await Until([&] { return !inner.IsRunning(); });
    Note("outer");
  };
  StartRoutine(outer());
  Steps(3);
  EXPECT_EQ(notes, (Notes{"inner 0", "inner 1", "inner 2", "outer 2"}));
}

TEST_F(RoutineTest, EndsWithItsHostAndLetsGoOfWhatItHeld) {
  const auto holding = [](std::shared_ptr<int>) -> Routine {
    while (true) co_await NextFrame();
  };
  struct Case {
    const char* name;
    void (*end)(Host&, RoutineHandle&);
    bool goesOn;
  };
  const Case cases[] = {
      {"disabled", [](Host& h, RoutineHandle&) { h.SetEnabled(false); }, true},
      {"hidden", [](Host& h, RoutineHandle&) { h.GetSceneObject().SetActive(false); }, false},
      {"component destroyed", [](Host& h, RoutineHandle&) { h.Destroy(); }, false},
      {"parent destroyed", [](Host& h, RoutineHandle&) { h.GetSceneObject().GetParent()->Destroy(); }, false},
      {"stopped", [](Host&, RoutineHandle& r) { r.Stop(); }, false},
      {"cleared", [](Host&, RoutineHandle&) { World::Clear(); }, false},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    SceneObject& parent = SceneObject::Create("parent");
    Host& own = SceneObject::Create("own", &parent).AddComponent<Host>();
    const auto held = std::make_shared<int>();
    RoutineHandle routine = own.StartRoutine(holding(held));
    EXPECT_TRUE(routine.IsRunning());
    c.end(own, routine);
    EXPECT_EQ(routine.IsRunning(), c.goesOn);
    EXPECT_EQ(held.use_count() > 1, c.goesOn);
  }
  Host& hidden = SceneObject::Create("hidden").AddComponent<Host>();
  hidden.GetSceneObject().SetActive(false);
  EXPECT_FALSE(hidden.StartRoutine(Repeat("never", NextFrame, 1)).IsRunning());
  EXPECT_EQ(notes, Notes{});
}

TEST_F(RoutineTest, MayChangeTheWorldWhileItIsEnded) {
  struct Farewell {
    SceneObject& parent;
    ~Farewell() {
      for (int i = 0; i < 20; ++i) SceneObject::Create("wreath", &parent).AddComponent<Host>();
    }
  };
  const auto mourned = [](SceneObject& parent) -> Routine {
    const Farewell farewell{parent};
    co_await NextFrame();
  };
  SceneObject& parent = SceneObject::Create("parent");
  for (int i = 0; i < 3; ++i) {
    Host& child = SceneObject::Create("child", &parent).AddComponent<Host>();
    child.StartRoutine(mourned(parent));
  }
  parent.SetActive(false);
  EXPECT_EQ(parent.GetChildren().size(), 63u);
  Steps(1);
}

TEST_F(RoutineTest, MayEndItselfFromInside) {
  RoutineHandle handle;
  const auto stopping = [](RoutineHandle& self, Host& itsHost) -> Routine {
    co_await NextFrame();
    self.Stop();
    itsHost.GetSceneObject().Destroy();
    Note("still here");
    co_await NextFrame();
    Note("never");
  };
  handle = host.StartRoutine(stopping(handle, host));
  Steps(3);
  EXPECT_EQ(notes, Notes{"still here 1"});
  EXPECT_FALSE(handle.IsRunning());
}

TEST_F(RoutineTest, LogsItsErrorAndLeavesTheOthersRunning) {
  std::vector<std::string> log;
  const LogListener before = SetLogListener([&](LogLevel, std::string_view text) { log.emplace_back(text); });
  const auto failing = [](bool atOnce) -> Routine {
    if (!atOnce) co_await NextFrame();
    throw std::runtime_error("lost");
  };
  EXPECT_FALSE(host.StartRoutine(failing(true)).IsRunning());
  StartRoutine(failing(false));
  StartRoutine([]() -> Routine { co_await Until([]() -> bool { throw std::runtime_error("asked"); }); }());
  StartRoutine(Repeat("other", NextFrame, 1));
  Steps(1);
  SetLogListener(before);
  EXPECT_EQ(log, (Notes{"host: Host: lost", "routine: lost", "routine: asked"}));
  EXPECT_EQ(notes, (Notes{"other 0", "other 1"}));
}

#include "Common.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/objects/Animator.h"
#include "mordane/engine/objects/Template.h"
#include "mordane/engine/objects/World.h"

using namespace Mordane::Engine;

namespace {

class AnimatorTest : public testing::Test {
 protected:
  AnimatorTest() {
    RegisterTypes(Types<Animator>());
    World::Clear();
    animator = Template::Parse(R"({"name": "Dog", "components": [{"type": "Animator", "controller": {
      "states": [{"name": "idle", "length": 1, "actionType": 1},
                 {"name": "run", "length": 0.5, "actionType": 2},
                 {"name": "bite", "length": 0.25, "actionType": 3, "exit": "idle"},
                 {"name": "tremble", "length": 0.5, "actionType": 4, "layer": 1, "exit": "empty"},
                 {"name": "empty"}],
      "transitions": [[1, 2], [2, 4]]}}]})",
                               "dog.prefab")
                   ->Instantiate()
                   .GetComponent<Animator>();
    World::Step(0.1f);
  }
  ~AnimatorTest() override { World::Clear(); }
  bool Plays(const char* name, int layer = 0) const { return animator->GetState(layer) == NameHash(name); }

  Ref<Animator> animator;
};

}  // namespace

TEST_F(AnimatorTest, AStateTellsItsActionAndGoesOnToItsExit) {
  EXPECT_TRUE(Plays("idle"));
  animator->Play(NameHash("bite"), 0, 0.4f);
  EXPECT_EQ(animator->GetInteger(Animator::Action), 1);
  World::Step(0.1f);  // the bite begins
  EXPECT_EQ(animator->GetInteger(Animator::Action), 3);
  EXPECT_NEAR(animator->GetTime(), 0.1f, 1e-6f);
  World::Step(0.1f);
  EXPECT_TRUE(Plays("bite"));
  World::Step(0.1f);
  EXPECT_TRUE(Plays("idle"));
  EXPECT_NEAR(animator->GetTime(), 0.05f, 1e-6f);
  EXPECT_EQ(animator->GetInteger(Animator::Action), 1);
  World::Step(0.1f);
  EXPECT_NEAR(animator->GetTime(), 0.15f, 1e-6f);
  animator->Play(NameHash("fly"));
  EXPECT_TRUE(Plays("idle"));
}

TEST_F(AnimatorTest, ANewActionLeadsToItsStateWhereATransitionDoes) {
  const auto set = [&](int action) {
    animator->SetInteger(Animator::Action, action);
    World::Step(0.1f);
  };
  set(2);
  EXPECT_TRUE(Plays("run"));
  set(4);
  EXPECT_TRUE(Plays("run"));
  EXPECT_TRUE(Plays("tremble", 1));
  set(1);
  EXPECT_TRUE(Plays("run"));
  EXPECT_EQ(animator->GetInteger(Animator::Action), 1);
}

TEST_F(AnimatorTest, TimeRunsWithItsSpeedAndClock) {
  Time::scale = 0.5f;
  struct Case {
    float speed;
    bool usesUnscaledTime, isEnabled, isActive;
    float passed;
  };
  const Case cases[] = {{1, false, true, true, 0.1f},
                        {2, true, true, true, 0.4f},
                        {0, true, true, true, 0},
                        {1, true, false, true, 0},
                        {1, true, true, false, 0}};
  for (const Case& c : cases) {
    animator->Play(NameHash("idle"));
    World::Step(0.2f);
    animator->speed = c.speed;
    animator->usesUnscaledTime = c.usesUnscaledTime;
    animator->SetEnabled(c.isEnabled);
    animator->GetSceneObject().SetActive(c.isActive);
    World::Step(0.2f);
    EXPECT_NEAR(animator->GetTime(), c.passed, 1e-6f) << &c - cases;
    animator->SetEnabled(true);
    animator->GetSceneObject().SetActive(true);
  }
}

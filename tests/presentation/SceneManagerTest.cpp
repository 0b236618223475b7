#include "mordane/engine/physics/Navigation.h"
#include "mordane/presentation/scene/LocalNavMeshBuilder.h"
#include "mordane/presentation/scene/SceneManager.h"
#include "shared/BundleFixture.h"

using namespace Mordane;

namespace {

class SceneManagerTest : public BundleFixture {
 protected:
  SceneManagerTest() {
    Scene::Load(R"({"name": "start", "roots": [{"name": "Splash"}]})", "start", false);
    RegisterTypes(Types<LocalNavMeshBuilder, MeshRenderer, NavMeshSourceTag>());
    WriteBundle("hall", {{"hall.scene", R"({"roots": [{"name": "Lamp", "components": [{"type": "LocalNavMeshBuilder"}]},
        {"name": "Floor", "components": [{"type": "MeshRenderer", "mesh": "Plane"}, {"type": "NavMeshSourceTag"}]}]})"}});
    WriteBundle("broken",
                {{"broken.scene", R"({"roots": [{"name": "Floor", "components": [{"type": "Nonsense"}]}]})"}});
    scenes = &SceneManager::GetInstance();
  }
  void Load(const std::string& name, bool additive) {
    scenes->LoadScene(fmt::format("assets/res/{0}/{0}.scene", name), name, additive, [this] { heard += "loaded "; });
  }
  void Unload(const std::string& tag = "unloaded ") {
    scenes->UnloadScene("hall", [this, tag] { heard += tag; });
  }
  void StepUntil(float progress) {
    for (int i = 0; i < 20 && scenes->GetSceneLoadingProgress("hall") < progress; ++i) Steps(1);
    ASSERT_EQ(scenes->GetSceneLoadingProgress("hall"), progress);
  }
  static void Steps(int count) {
    for (int i = 0; i < count; ++i) World::Step(0.05f);
  }
  static bool HoldsBundle() {
    Mordane::Corvane::LoadManager::GetInstance().ClearUnusedCache();
    try {
      return Bundle::FindScene("hall").first;
    } catch (const std::runtime_error&) {
      return false;
    }
  }

  SceneManager* scenes;
  std::string heard;
};

TEST_F(SceneManagerTest, AScenePassesItsStagesAndTakesThePlaceOfTheOthers) {
  Load("hall", false);
  StepUntil(0.45f);
  for (const float progress : {0.9f, 1.0f}) {
    Steps(1);
    EXPECT_EQ(scenes->GetSceneLoadingProgress("hall"), progress);
  }
  EXPECT_EQ(heard, "");
  EXPECT_NE(scenes->GetRootObjectOfScene("Splash", "start"), nullptr);
  Steps(1);
  EXPECT_EQ(heard, "loaded ");
  EXPECT_EQ(SceneObject::Find("Splash"), nullptr);
  EXPECT_EQ(scenes->GetSceneLoadingProgress("start"), 0);
  EXPECT_TRUE(HoldsBundle());
  try {
    Load("hall", true);
    ADD_FAILURE();
  } catch (const RepeatedLoadingException& error) {
    EXPECT_STREQ(error.what(), "重复加载场景hall (there is a scene of this name already)");
  }

  const SceneObject* lamp = scenes->GetRootObjectOfScene("Lamp", "hall");
  scenes->HideScene("hall");
  EXPECT_FALSE(lamp->IsActive());
  scenes->ShowScene("hall");
  EXPECT_TRUE(lamp->IsActive());
  EXPECT_FALSE(Navigation::Sample({20, 0, 0}, 1)) << "the floor ends at 5 m";

  scenes->UnloadScene("hall", [&] { Load("hall", true); });
  Unload("dropped ");
  EXPECT_TRUE(scenes->HasUnloadingScene());
  Steps(1);
  EXPECT_EQ(SceneObject::Find("Lamp"), nullptr);
  Steps(10);
  EXPECT_EQ(heard, "loaded loaded ") << "it came again from inside the callback";
  EXPECT_TRUE(errors.empty());
}

TEST_F(SceneManagerTest, NewObjectsGoWithTheActiveScene) {
  Load("hall", true);
  scenes->SetActiveScene("hall");  // too early: the scene is still loading
  Steps(10);
  const Ref<SceneObject> before = &SceneObject::Create("before");
  scenes->SetActiveScene("hall");
  const Ref<SceneObject> after = &SceneObject::Create("after");
  Unload();
  Steps(1);
  EXPECT_TRUE(before);
  EXPECT_FALSE(after);

  Load("hall", true);
  Steps(10);
  const Ref<SceneObject> later = &SceneObject::Create("later");
  Unload();
  Steps(1);
  EXPECT_TRUE(later) << "the first scene has taken over, not the next one";
}

TEST_F(SceneManagerTest, AHiddenSceneArrivesWhenItIsShown) {
  Load("hall", true);
  StepUntil(0.45f);
  scenes->HideScene("hall");
  Steps(10);
  EXPECT_EQ(heard, "");
  scenes->ShowScene("hall");
  Steps(2);
  EXPECT_EQ(heard, "loaded ");
  EXPECT_NE(SceneObject::Find("Lamp"), nullptr);
}

TEST_F(SceneManagerTest, AnUnloadAtAnyMomentOfTheLoadLeavesNothing) {
  for (const float progress : {0.0f, 0.45f, 0.9f, 1.0f}) {
    SCOPED_TRACE(progress);
    heard.clear();
    Load("hall", true);
    StepUntil(progress);
    Unload();
    Steps(10);
    EXPECT_EQ(heard, "unloaded ");
    EXPECT_FALSE(scenes->HasUnloadingScene());
    EXPECT_FALSE(HoldsBundle());
    EXPECT_EQ(SceneObject::Find("Lamp"), nullptr);
  }
}

TEST_F(SceneManagerTest, ASceneThatCannotComeIsToldAndForgotten) {
  for (const auto& [name, culprit] :
       {std::pair{"broken", "Nonsense"}, {"missing", "missing"}, {"broken", "Nonsense"}}) {
    errors.clear();
    Load(name, false);
    Steps(10);
    ASSERT_FALSE(errors.empty());
    EXPECT_NE(errors.back().find(culprit), std::string::npos) << errors.back();
    EXPECT_EQ(scenes->GetSceneLoadingProgress(name), 0);
  }
  errors.clear();
  for (int attempt = 0; attempt < 2; ++attempt) scenes->LoadScene("elsewhere/hall.scene", "hall", false, {});
  EXPECT_EQ(errors, std::vector<std::string>(2, "no build rule covers the scene elsewhere/hall.scene"));
  EXPECT_EQ(heard, "");
  EXPECT_NE(SceneObject::Find("Splash"), nullptr);
}

TEST(SceneLightmapTest, TellsTheColorOfACell) {
  SceneLightmapData map;
  map.Original = {10, 20};
  map.Step = {2, 4};
  map.HDRParam = 2;
  map.Resolution = 2;
  map.RGBColors = {255, 0, 0, 0, 255, 0, 0, 0, 255};  // the last cell is missing
  const Color white{1, 1, 1, 1};
  const std::pair<Vector3, Color> cases[] = {{{8.5f, 0, 17}, {2, 0, 0, 1}}, {{12, 0, 20}, {0, 2, 0, 1}},
                                             {{11, 0, 24}, {0, 0, 2, 1}},   {{8, 0, 20}, white},
                                             {{14, 0, 20}, white},          {{12, 0, 24}, white}};
  for (const auto& [position, color] : cases) EXPECT_EQ(map.GetLightmapColor(position), color) << position.x;
  map.Step = {};
  EXPECT_EQ(map.GetLightmapColor({10, 0, 21}), white);
}

}  // namespace

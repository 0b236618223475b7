/*
 * Tests how LoadComponent and LoadManager load assets and instances from bundles, share them and
 * give them back. Requests made with Load are answered during later World::Step calls, while
 * LoadImmediate tries to answer before it returns. The tests watch three things: the answers
 * collected by callbacks, the logged errors, and the reference count and state of the bundle
 * behind a path. A bundle stays open while something counts on it, and ClearUnusedCache closes it
 * after that.
 */
#include <ctime>

#include "mordane/engine/objects/Template.h"
#include "mordane/engine/script/Script.h"
#include "mordane/engine/script/ScriptState.h"
#include "mordane/resources/LoadComponent.h"
#include "shared/BundleFixture.h"

using namespace Mordane;
using Mordane::Corvane::AssetBundleLoadState;
using Mordane::Corvane::LoadComponent;
using Mordane::Corvane::LoadManager;

namespace {

class LoadTest : public BundleFixture {
 protected:
  LoadTest() {
    // The prefab cut is broken JSON and odd names an unknown component type. They share a bundle
    // with good assets, so the tests can see whether a failure spreads.
    WriteBundle("a", {{"dog.prefab", R"({"name": "Dog", "position": [1, 2, 3]})"},
                      {"cat.prefab", R"({"name": "Cat"})"},
                      {"list.bytes", "text"},
                      {"cut.prefab", R"({"name": )"},
                      {"odd.prefab", R"({"name": "Odd", "components": [{"type": "Wings"}]})"}});
    WriteBundle("b", {{"dog.prefab", R"({"name": "Dog"})"}, {"list.bytes", "text"}});
    WriteBundle("c", {{"list.bytes", "text"}});
  }
  LoadComponent& loader = SceneObject::Create("Loader").AddComponent<LoadComponent>();
  const std::string dog = "assets/res/a/dog.prefab", list = "assets/res/a/list.bytes";

  // Returns null when the manager has no bundle for the path, either because its turn to load has
  // not come or because it was closed.
  Mordane::Corvane::AssetBundleCache* Bundle(const std::string& path) {
    return LoadManager::GetInstance().FindBundle(path);
  }
  // Instances are created as children of the loader's object, so its children can be counted.
  int CountInstances() const { return static_cast<int>(loader.GetSceneObject().GetChildren().size()); }
  template <class T>
  std::function<void(T*)> Note() {
    // A null asset is recorded too, so the number of answers is the number of callbacks that ran
    // and not of successful loads.
    return [this](T* asset) { answers.push_back(asset); };
  }
  std::vector<Ref<Counted>> answers;
};

// Stands for a window that closes itself at once.
struct Closing : Component {
  // A static pointer, because the component is created from JSON and the test has no other way to
  // hand it a function. It must be set before the window is loaded, since Awake calls it while the
  // instance is still being made.
  static inline void (*close)(LoadComponent& loader);
  void Awake() override { close(*GetSceneObject().GetComponentInParent<LoadComponent>()); }
};
DESCRIBE(Closing)

}  // namespace

TEST_F(LoadTest, InstancesAreSpreadOverFrames) {
  for (int i = 0; i < 25; ++i) loader.Load<SceneObject>(dog, Note<SceneObject>());
  // The first step only loads the bundle. After that at most 10 instances are made per step, so 25
  // requests need three more: 10, 20, 25.
  const std::pair<int, AssetBundleLoadState> frames[] = {{0, AssetBundleLoadState::Loading},
                                                         {10, AssetBundleLoadState::Instantiating},
                                                         {20, AssetBundleLoadState::Instantiating},
                                                         {25, AssetBundleLoadState::Loaded}};
  for (const auto& [count, state] : frames) {
    World::Step(0.05f);
    EXPECT_EQ(CountInstances(), count);
    EXPECT_EQ(Bundle(dog)->loadState, state) << count;
  }
  const SceneObject& instance = *loader.GetSceneObject().GetChildren().front();
  EXPECT_EQ(instance.GetName(), "Dog");
  // The prefab has the position 1, 2, 3, but an instance is placed at the origin of its loader.
  EXPECT_EQ(instance.GetLocalPosition(), Vector3());
  EXPECT_EQ(Bundle(dog)->refCount, 25);

  // The bundle also stops counting an instance that was destroyed before its loader.
  static_cast<SceneObject&>(*answers.front()).Destroy();
  loader.GetSceneObject().Destroy();
  World::Step(0.05f);
  EXPECT_EQ(Bundle(dog)->refCount, 0);
}

TEST_F(LoadTest, InstancesThatWereDestroyedInsteadOfUnloadedDoNotPileUp) {
  for (int i = 0; i < 1000; ++i) loader.LoadImmediate<SceneObject>(dog, [](SceneObject* window) { window->Destroy(); });
  // Nobody calls Unload here, so the loader itself has to drop the records of destroyed windows
  // now and then. Some may remain, which is why the limit is loose, but their number must not
  // follow the 1000 loads.
  EXPECT_LT(Bundle(dog)->refCount, 100);
  LoadManager::GetInstance().ClearUnusedCache();
  EXPECT_EQ(Bundle(dog), nullptr);
}

TEST_F(LoadTest, AHiddenLoaderGivesBackWhatItHasLoaded) {
  loader.GetSceneObject().SetActive(false);
  // The parent is already switched off, so this loader is never active. It must still return its
  // reference when it is destroyed.
  SceneObject& neverShown = SceneObject::Create("Window", &loader.GetSceneObject());
  neverShown.AddComponent<LoadComponent>().LoadImmediate<SceneObject>(dog, Note<SceneObject>());
  EXPECT_EQ(Bundle(dog)->refCount, 1);
  neverShown.Destroy();
  World::Step(0.05f);
  EXPECT_EQ(Bundle(dog)->refCount, 0);
}

TEST_F(LoadTest, AnInstanceMayCancelItsRequestWhenItWakes) {
  RegisterTypes(Types<Closing>());
  WriteBundle("closing", {{"window.prefab", R"({"name": "Window", "components": [{"type": "Closing"}]})"}});
  const std::string window = "assets/res/closing/window.prefab";
  // The order matters: the second function destroys the loader's own object, so it has to be the
  // last to run. Both act in the middle of instantiation, when the request that they cancel is the
  // one being served.
  for (const auto close :
       {+[](LoadComponent& one) { one.UnloadAll(); }, +[](LoadComponent& one) { one.GetSceneObject().Destroy(); }}) {
    Closing::close = close;
    loader.Load<SceneObject>(window, Note<SceneObject>());
    for (int i = 0; i < 3; ++i) World::Step(0.05f);
    EXPECT_FALSE(SceneObject::Find("Window"));
    EXPECT_EQ(Bundle(window)->refCount, 0);
    EXPECT_EQ(Bundle(window)->loadState, AssetBundleLoadState::Loaded) << "or nobody could use the bundle any more";
  }
  EXPECT_TRUE(answers.empty() && errors.empty());
}

TEST_F(LoadTest, ACallbackMayWithdrawOthersAndFail) {
  // The first callback captures this by reference, because the number is known only after the
  // third request has been made. The callback runs in a later step, when the real value is in
  // place.
  int third = -1;
  loader.Load<SceneObject>(dog, [&](SceneObject*) {
    loader.Unload(third);
    throw std::runtime_error("first");
  });
  loader.Load<SceneObject>(dog, Note<SceneObject>());
  third = loader.Load<SceneObject>(dog, Note<SceneObject>());
  World::Step(0.05f);
  World::Step(0.05f);
  // The first instance stays and keeps its reference although its callback threw. The third
  // request was withdrawn before its turn, so it leaves neither an instance nor a count.
  EXPECT_EQ(CountInstances(), 2);
  EXPECT_EQ(answers.size(), 1u);
  EXPECT_EQ(errors, std::vector<std::string>{"Loader: LoadComponent: first"});
  EXPECT_EQ(Bundle(dog)->refCount, 2);
  EXPECT_EQ(Bundle(dog)->loadState, AssetBundleLoadState::Loaded);
  loader.LoadImmediate<SceneObject>("assets/res/a/cat.prefab", Note<SceneObject>());
  EXPECT_EQ(answers.size(), 2u);
}

TEST_F(LoadTest, WithdrawingRequestsTakesTimeByTheirNumber) {
  const auto time = [&](int count) {
    std::vector<int> requests(count);
    for (int& id : requests) id = loader.Load<SceneObject>(dog, Note<SceneObject>());
    // The clock starts after the requests are made, so only Unload is measured.
    const std::clock_t start = std::clock();
    for (; !requests.empty(); requests.pop_back()) loader.Unload(requests.back());
    return std::clock() - start;
  };
  // The first number is 20 times the second. In quadratic time it would take 400 times as long.
  EXPECT_LT(time(40'000), 150 * std::max<std::clock_t>(time(2'000), 1000));
}

TEST_F(LoadTest, NobodyGetsAnAssetInPlaceOfAnInstance) {
  loader.Load<Template>(dog, Note<Template>());  // the first request chooses the type for those that join it
  loader.Load<SceneObject>(dog, Note<SceneObject>());
  for (int frame = 0; frame < 3; ++frame) World::Step(0.05f);
  // Only the Template request is answered. The other joined it and would have received a Template
  // where its callback expects a SceneObject, so that callback is not run.
  EXPECT_EQ(answers.size(), 1u);
}

TEST_F(LoadTest, OverlongNamesDoNotBlockOtherLoads) {
  // With this folder in place, a lookup gets as far as the long name and fails because of its
  // length. Without it, the lookup would just report a missing folder.
  std::filesystem::create_directories(PathHelper::GetAssetsPersistentUrl() + "assets/res");
  // The width of 300 pads the number with spaces beyond the 255 bytes that common file systems
  // allow for a name. If failed loads kept their places among those running, the good request at
  // the end might never get its turn.
  for (int i = 0; i < 12; ++i)
    loader.Load<TextAsset>(fmt::format("assets/res/{:300}/list.bytes", i), Note<TextAsset>());
  loader.Load<TextAsset>(list, Note<TextAsset>());
  for (int i = 0; i < 6; ++i) World::Step(0.05f);
  ASSERT_EQ(answers.size(), 13u);
  EXPECT_TRUE(answers.back());
}

TEST_F(LoadTest, BadAssetsAreLoggedAndHarmNoOthers) {
  WriteFile(PathHelper::GetAssetsUrl() + "assets/res/torn.orbel3d", "half a bun");
  const std::pair<const char*, const char*> cases[] = {
      {"assets/res/a/lost.prefab", "Instantiate Error Path : assets/res/a/lost.prefab"},
      {"assets/res/a/cut.prefab", "Instantiate Error Path : assets/res/a/cut.prefab ("},
      {"assets/res/a/odd.prefab", "Instantiate Error Path : assets/res/a/odd.prefab ("},
      {"assets/res/torn/dog.prefab", "Instantiate Error Path : assets/res/torn/dog.prefab ("},
      {"assets/res/none/dog.prefab", "Instantiate Error Path : assets/res/none/dog.prefab ("},
      {"elsewhere/dog.prefab", "Loader: LoadComponent: 找不到对应的打包规则: elsewhere/dog.prefab"},
  };
  for (const auto& [path, message] : cases)
    for (int time = 0; time < 2; ++time) {  // each round reports the error again
      SCOPED_TRACE(path);
      errors.clear();
      for (int i = 0; i < 12; ++i) loader.Load<SceneObject>(path, Note<SceneObject>());
      for (int i = 0; i < 3; ++i) World::Step(0.05f);
      // Requests for the same asset share one failure and so one line. A path without a build rule
      // fails in each Load call, before there is anything to share, which gives 12 lines.
      const size_t lines = std::string(path).starts_with("elsewhere") ? 12 : 1;
      ASSERT_EQ(errors.size(), lines);
      EXPECT_TRUE(errors[0].starts_with(message)) << errors[0];
      EXPECT_TRUE(answers.empty());
      const auto* bundle = Bundle(path);
      if (bundle) EXPECT_EQ(bundle->refCount, 0);
    }

  const auto held = std::make_shared<int>();
  for (const char* path : {"assets/res/a/lost.prefab", "elsewhere/dog.prefab"})
    loader.LoadImmediate<SceneObject>(path, [held](SceneObject*) {});
  // Each callback holds a copy of the pointer. A count of 1 shows that the failed requests have
  // let go of their callbacks and of what those captured.
  EXPECT_EQ(held.use_count(), 1);

  // For other kinds of assets, the callback runs with a null pointer.
  loader.LoadImmediate<TextAsset>("assets/res/a/lost.bytes", Note<TextAsset>());
  ASSERT_EQ(answers.size(), 1u);
  EXPECT_FALSE(answers[0]);
  loader.LoadImmediate<SceneObject>(dog, Note<SceneObject>());
  EXPECT_TRUE(answers.back());
}

TEST_F(LoadTest, SharesAssetsAndClosesBundlesThatNobodyNeeds) {
  // Bundle a needs b and c, and b needs c as well, so c is held in two ways.
  WriteManifest({{"a", {"b", "c"}}, {"b", {"c"}}});
  LoadManager& manager = LoadManager::GetInstance();
  const int ids[] = {loader.Load<TextAsset>(list, Note<TextAsset>()), loader.Load<TextAsset>(list, Note<TextAsset>())};
  const int needed = loader.Load<TextAsset>("assets/res/b/list.bytes", Note<TextAsset>());
  const int gone = loader.Load<TextAsset>("assets/res/c/list.bytes", Note<TextAsset>());
  // Withdrawn before the first step, so its callback never runs and 3 answers remain out of 4
  // requests.
  loader.Unload(gone);
  for (int i = 0; i < 4; ++i) World::Step(0.05f);
  ASSERT_EQ(answers.size(), 3u);
  const auto text = std::ranges::count_if(
      answers, [](const auto& asset) { return static_cast<const TextAsset&>(*asset).bytes == "text"; });
  EXPECT_EQ(text, 3);
  EXPECT_EQ(Bundle(list)->refCount, 2);

  const std::string paths[] = {list, "assets/res/b/list.bytes", "assets/res/c/list.bytes"};
  const auto expectOpen = [&](std::vector<bool> open) {
    manager.ClearUnusedCache();
    for (size_t i = 0; i < open.size(); ++i) EXPECT_EQ(Bundle(paths[i]) != nullptr, open[i]) << paths[i];
  };
  loader.Unload(needed);
  expectOpen({true, true, true});  // bundle a needs b and c
  loader.Unload(ids[0]);
  // Repeating an Unload must have no effect. If it lowered the count again, it would take away the
  // reference of ids[1] and bundle a would close too early.
  loader.Unload(ids[0]);
  expectOpen({true, true, true});
  loader.Unload(ids[1]);
  // One call closes the whole chain: closing a frees b, and both together free c.
  expectOpen({false, false, false});
  // The answer is still stored here, but closing the bundle destroyed its asset, and a Ref to a
  // destroyed asset tests as false.
  EXPECT_FALSE(answers[0]);
}

TEST_F(LoadTest, WhatIsWantedAtOnceWaitsOnlyForItsOwnBundle) {
  LoadManager& manager = LoadManager::GetInstance();
  // With one place, a is loading and b has to wait. The immediate load from c does not queue for
  // that place and is answered at once.
  manager.loadingMaxCount = 1;
  loader.Load<TextAsset>(list, Note<TextAsset>());
  loader.Load<TextAsset>("assets/res/b/list.bytes", Note<TextAsset>());
  loader.LoadImmediate<TextAsset>("assets/res/c/list.bytes", Note<TextAsset>());
  EXPECT_EQ(answers.size(), 1u);
  loader.LoadImmediate<SceneObject>(dog, Note<SceneObject>());  // from bundle a, which is still loading
  // An immediate request for a bundle that is already loading cannot be answered on the spot. It
  // joins that load and is answered together with the list after two steps.
  EXPECT_EQ(answers.size(), 1u);
  World::Step(0.05f);
  World::Step(0.05f);
  EXPECT_EQ(answers.size(), 3u);
  EXPECT_EQ(Bundle("assets/res/b/list.bytes"), nullptr);  // b's turn has not come
  for (int i = 0; i < 3; ++i) World::Step(0.05f);
  EXPECT_EQ(answers.size(), 4u);
}

TEST_F(LoadTest, AnUpdateChangesWhatBundlesNeed) {
  LoadManager& manager = LoadManager::GetInstance();
  WriteManifest({{"a", {"c"}}}, true);
  // Opens a bundle first, so that the manifest is reloaded while the manager is in use. Bundle a
  // is opened afterwards and must get its needs from the new manifest.
  loader.LoadImmediate<TextAsset>("assets/res/b/list.bytes", Note<TextAsset>());
  manager.ReloadManifest();
  loader.LoadImmediate<TextAsset>(list, Note<TextAsset>());
  ASSERT_EQ(Bundle(list)->dependencies.size(), 1u);
  EXPECT_TRUE(Bundle(list)->dependencies[0]->file.ends_with("res/c.orbel3d"));
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(LoadTest, ScriptsLoadWithAFunctionOrATableAndAFunction) {
  ScriptState scripts([](std::string_view) { return std::nullopt; });
  RegisterTypes(Types<SceneObject>());
  scripts.Register(Types<SceneObject, TextAsset, LoadComponent>());
  // The three calls cover a plain function, an owner table with its method, and no type name.
  // Parameters arrive as fields of one table, and Param1 is 0 when none was given, hence "text0".
  // The last call is not immediate, so its result comes at the end.
  scripts.RunText(R"(
    function Load(loader, list, dog)
      told = {}
      local Owner = { name = "owner" }
      function Owner:OnLoaded(asset, params) table.insert(told, self.name .. params.Param1 .. params.Param2 .. asset.name) end
      loader:LoadImmediate(list, "TextAsset", function(asset, params) table.insert(told, asset.bytes .. params.Param1) end)
      loader:LoadImmediate(dog, "SceneObject", Owner, Owner.OnLoaded, 7, "x")
      loader:Load(list, nil, function(bundle) table.insert(told, tostring(bundle ~= nil)) end)
    end
    function Told() return table.concat(told, " ") end)",
                  "test");
  CallScript("Load", loader, list, dog);
  for (int i = 0; i < 2; ++i) World::Step(0.05f);
  EXPECT_EQ(CallScript<std::string>("Told"), "text0 owner7xDog true");
}

#pragma once
#include "Common.h"
#include "engine/Animator.h"
#include "engine/Application.h"
#include "engine/BundleStore.h"
#include "engine/File.h"
#include "engine/Json.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/UIElement.h"
#include "foundation/Singleton.h"
#include "resources/BuildRules.h"
#include "resources/EffectComponents.h"
#include "resources/LoadManager.h"
#include "resources/PathHelper.h"

// A game with the bundles of the test: the assets of each folder are one bundle.
class BundleFixture : public ::testing::Test {
 protected:
  BundleFixture() {
    using namespace Mordane;
    RegisterTypes(Types<Animator, ParticleSystem, Renderer, TrailRenderer, UIElement, TextAsset, ResourceLodAndPriority,
                        UvOffsetModifier, EffectColorModifier, DelayRecycleEffect>());
    World::Clear();
    Application::packagedFolder = folder / "packaged";
    Application::persistentFolder = folder / "persistent";
    BuildRuleAsset rules;
    rules.Rules = {{"assets/res/", BuildRuleType::FileFolderPath, {}}};
    BuildRuleManager::Initialize(rules);
    WriteManifest({});
    SetLogListener([this](engine::LogLevel level, std::string_view message) {
      if (level == engine::LogLevel::Error) errors.emplace_back(message);
    });
  }
  ~BundleFixture() override {
    engine::World::Clear();
    Corvane::ResetSingletons();
    engine::SetLogListener({});
  }

  using Files = std::map<std::string, std::string>;
  // The bundle of assets/res/<name>/.
  void WriteBundle(const std::string& name, const Files& files) {
    Files assets;
    for (const auto& [file, content] : files) assets["assets/res/" + name + "/" + file] = content;
    Write(Mordane::PathHelper::GetAssetsUrl() + "assets/res/" + name + ".orbel3d", assets);
  }
  // What the bundles of these names need.
  void WriteManifest(const std::map<std::string, std::vector<std::string>>& needs, bool isUpdate = false) {
    engine::BundleManifest manifest;
    const auto bundle = [](const std::string& name) { return "assets/res/" + name + ".orbel3d"; };
    for (const auto& [name, others] : needs)
      for (const std::string& other : others) manifest.dependencies[bundle(name)].push_back(bundle(other));
    using Mordane::PathHelper;
    Write((isUpdate ? PathHelper::GetAssetsPersistentUrl() : PathHelper::GetAssetsUrl()) + manifest.BundleName,
          {{manifest.AssetPath, engine::ToJson(manifest)}});
  }

  engine::TemporaryFolder folder;
  std::vector<std::string> errors;

 private:
  static void Write(const std::string& path, const Files& files) {
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    engine::ZipWriter bundle(path);
    for (const auto& [name, content] : files) bundle.Add(name, content);
    bundle.Finish();
  }
};

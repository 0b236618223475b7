#pragma once
#include "mordane/engine/Application.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/files/BundleStore.h"
#include "mordane/engine/files/File.h"
#include "mordane/engine/files/Json.h"
#include "mordane/engine/objects/Animator.h"
#include "mordane/engine/objects/World.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/resources/BuildRules.h"
#include "mordane/resources/EffectComponents.h"
#include "mordane/resources/LoadManager.h"
#include "mordane/resources/PathHelper.h"

// A game with bundles of its own: the assets of each folder are one bundle.
class BundleStage {
 public:
  BundleStage() {
    using namespace Mordane;
    RegisterTypes(Types<Animator, ParticleSystem, Renderer, TrailRenderer, TextAsset, ResourceLodAndPriority,
                        UvOffsetModifier, EffectColorModifier, DelayRecycleEffect>());
    World::Clear();
    Application::packagedFolder = folder / "packaged";
    Application::persistentFolder = folder / "persistent";
    BuildRuleAsset rules;
    rules.Rules = {{"assets/res/", BuildRuleType::FileFolderPath, {}}};
    BuildRuleManager::Initialize(rules);
    WriteManifest({});
  }
  ~BundleStage() {
    Mordane::World::Clear();
    Mordane::Corvane::ResetSingletons();
  }

  using Files = std::map<std::string, std::string>;
  // Writes the bundle of the folder assets/res/<name>/.
  void WriteBundle(const std::string& name, const Files& files) {
    Files assets;
    for (const auto& [file, content] : files) assets["assets/res/" + name + "/" + file] = content;
    Mordane::Bundle::Write(Mordane::PathHelper::GetAssetsUrl() + "assets/res/" + name + ".orbel3d", assets);
  }
  // Writes the manifest, which tells which other bundles each bundle needs.
  void WriteManifest(const std::map<std::string, std::vector<std::string>>& needs, bool isUpdate = false) {
    Mordane::BundleManifest manifest;
    const auto bundle = [](const std::string& name) { return "assets/res/" + name + ".orbel3d"; };
    for (const auto& [name, others] : needs)
      for (const std::string& other : others) manifest.dependencies[bundle(name)].push_back(bundle(other));
    using Mordane::PathHelper;
    Mordane::Bundle::Write(
        (isUpdate ? PathHelper::GetAssetsPersistentUrl() : PathHelper::GetAssetsUrl()) + manifest.BundleName,
        {{manifest.AssetPath, Mordane::ToJson(manifest)}});
  }

  Mordane::TemporaryFolder folder;
};

/*
 * Adds a bundle with a laser prefab, and a timeline that shows it, to the fixture given as Base.
 * SetUp registers the component types before it writes the bundle; then Show steps frames until
 * the effect has loaded and started, and Picture finds it.
 */
#pragma once
#include "mordane/engine/files/Json.h"
#include "mordane/resources/ResourceManager.h"
#include "shared/BundleStage.h"
#include "shared/KitFixture.h"

namespace Mordane {

// Timeline 2 shows a laser line until it is stopped.
template <class Base>
class WithPictures : BundleStage, public Base {
 protected:
  void SetUp() override {
    Base::SetUp();
    RegisterTypes(Types<LineRenderer, LaserEffect>());
    WriteBundle(
        "effects",
        {{"laser.prefab", R"({"name": "Laser", "components": [{"type": "LineRenderer"}, {"type": "LaserEffect"}]})"}});
    TimelineManager::AddConfig(FromJson<Ref<Timeline::TimelineConfig>>(R"({
        "ID": 2, "EffectCount": 1, "EffectPaths": ["assets/res/effects/laser.prefab"],
        "PointConfigs": [{"ID": 1, "Type": "SceneEffectStart", "Frame": 3, "IntParams": [0]},
                         {"ID": 2, "Type": "Empty", "Frame": 900}]})",
                                                                       "timeline"));
  }
  void Show(int frames) {
    for (int i = 0; i < frames; ++i) {
      World::Step(0.05f);
      ResourceManager::Update();
      this->Frame();
    }
  }
  // Counts running effects in the order of their timeline ids, from slot 0. `slot` drops only when
  // an effect exists, so gaps between ids don't matter.
  Resource& Picture(int slot) {
    for (int id = 1; id < 100; ++id)
      if (Resource* effect = TimelineManager::GetTimelineEffect(id, 0); effect && slot-- == 0) return *effect;
    throw std::runtime_error("no such picture");
  }
};

}  // namespace Mordane

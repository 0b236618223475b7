#pragma once
#include "Common.h"
#include "mordane/audio/AudioTypes.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/objects/Template.h"
#include "shared/FightStage.h"
#include "shared/SoundStage.h"

namespace Mordane {

// A started sound service. Its bank "music" is loaded; "dogs" and "cats" are not loaded yet.
class SoundFixture : public ::testing::Test, protected FightStage, protected SoundStage {
 protected:
  SoundFixture()
      : SoundStage({{"music", R"("hum": {"seconds": 2, "loops": true, "radius": 30}, "song": {"seconds": 4},
                                 "ping": {"seconds": 0.3, "markers": [0.15], "radius": 5}, "pong": {"seconds": 0.3},
                                 "stop_music": {"stops": ["hum"]}, "stop_mus_battle": {"stops": ["song"], "fade": 0.2})"},
                    {"dogs", R"("bark": {"seconds": 1})"},
                    {"cats", R"("purr": {"loops": true})"},
                    {"broken", R"("purr": {"secs": 1})"}}) {
    RegisterTypes(UnboundAudioTypes());
    SetLogListener([this](LogLevel, std::string_view message) { log += std::string(message) + "|"; });
  }
  ~SoundFixture() override {
    SetLogListener({});
    KelvAudioManager::DebugEvent = KelvAudioManager::DebugError = KelvAudioManager::DebugGameSync = nullptr;
    KelvAudioManager::RegisterAttenSphereObject = nullptr;
  }

  // Runs frames of 0.1 s, and returns all that was heard since the last call of Steps or Heard.
  std::string Steps(int count) {
    for (int i = 0; i < count; ++i) World::Step(0.1f);
    return Heard();
  }
  std::string Logged() { return std::exchange(log, {}); }
  // An object "Box" with these components.
  static SceneObject& Box(const std::string& components) {
    return Template::Parse(R"({"name": "Box", "components": [)" + components + "]}", "box")->Instantiate();
  }
  static uint32_t Id(std::string_view name) { return SoundEngine::IdOf(name); }

  SoundManager& sounds = SoundManager::GetInstance();
  SceneObject& dog = SceneObject::Create("Dog");

 private:
  std::string log;
};

}  // namespace Mordane

#pragma once
#include "mordane/audio/SoundManager.h"
#include "mordane/engine/Application.h"
#include "mordane/engine/files/File.h"

// A started sound service with the test's own banks. Notes what the sound engine does. The constructor steps one frame.
class SoundStage {
 public:
  using Banks = std::map<std::string, std::string>;  // the events of each bank: R"("bark": {"seconds": 1}, ...)"

  explicit SoundStage(Banks banks) {
    using namespace Mordane;
    SoundEngine::recorder = [this](const std::string& line) { heard += line + "|"; };
    banks.try_emplace("music");
    for (const auto& [name, events] : banks) WriteFile(folder / (name + ".json"), "{\"events\": {" + events + "}}");
    SoundManager::GetInstance().Initialized();
    SoundEngine::AddBasePath(folder.ToString());
    World::Step(0);
    heard.clear();
  }
  ~SoundStage() { Mordane::SoundEngine::recorder = nullptr; }

  // What the sound engine did since the last call: "post bark on Dog|end bark on Dog|".
  std::string Heard() { return std::exchange(heard, {}); }

 private:
  Mordane::TemporaryFolder folder;
  std::string heard;
};

#pragma once
#include "Common.h"
#include "engine/Log.h"
#include "game/BundleStage.h"

// Each test has bundles of its own, and sees the errors that are logged.
class BundleFixture : public ::testing::Test, protected BundleStage {
 protected:
  BundleFixture() {
    engine::SetLogListener([this](engine::LogLevel level, std::string_view message) {
      if (level == engine::LogLevel::Error) errors.emplace_back(message);
    });
  }
  ~BundleFixture() override { engine::SetLogListener({}); }

  std::vector<std::string> errors;
};

#pragma once
#include "Common.h"
#include "mordane/engine/Log.h"
#include "shared/BundleStage.h"

// Each test has bundles of its own, and sees the errors that are logged.
class BundleFixture : public ::testing::Test, protected BundleStage {
 protected:
  BundleFixture() {
    MordaneEngine::SetLogListener([this](MordaneEngine::LogLevel level, std::string_view message) {
      if (level == MordaneEngine::LogLevel::Error) errors.emplace_back(message);
    });
  }
  ~BundleFixture() override { MordaneEngine::SetLogListener({}); }

  std::vector<std::string> errors;
};

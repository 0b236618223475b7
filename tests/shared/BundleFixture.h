#pragma once
#include "Common.h"
#include "mordane/engine/Log.h"
#include "shared/BundleStage.h"

// Each test has bundles of its own, and sees the errors that are logged.
class BundleFixture : public ::testing::Test, protected BundleStage {
 protected:
  BundleFixture() {
    Mordane::SetLogListener([this](Mordane::LogLevel level, std::string_view message) {
      if (level == Mordane::LogLevel::Error) errors.emplace_back(message);
    });
  }
  ~BundleFixture() override { Mordane::SetLogListener({}); }

  std::vector<std::string> errors;
};

#pragma once
#include "Common.h"
#include "mordane/engine/Log.h"
#include "mordane/host/Play.h"

// Plays a game to its end, as the program does with these arguments.
struct PlayedGame {
  explicit PlayedGame(const std::vector<std::string>& arguments) {
    using namespace Mordane;
    const int listener = AddLogListener([this](LogLevel level, std::string_view message) {
      if (level != LogLevel::Information) complaints += std::string(message) + "\n";
    });
    ::testing::internal::CaptureStdout();
    try {
      exitCode = Play(PlayOptions::Parse(arguments));
    } catch (const std::exception& error) {
      complaints += error.what();
    }
    std::fflush(stdout);
    printed = ::testing::internal::GetCapturedStdout();
    RemoveLogListener(listener);
  }

  bool Prints(std::string_view part) const { return printed.find(part) != printed.npos; }
  bool Complains(std::string_view part) const { return complaints.find(part) != complaints.npos; }

  int exitCode = 1;
  std::string printed;
  std::string complaints;  // warnings and errors, one per line
};

#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "mordane/host/Game.h"

namespace Mordane {

// The options of the command line.
struct PlayOptions : GameOptions {
  std::optional<int64_t> steps;  // ends after this many frames; otherwise the scripts end the game
  int stepMilliseconds = 50;
  bool isRealTime = false;  // waits between the frames; otherwise plays as fast as it can
  bool isQuiet = false;     // of the fight log, prints only the table at the end
  std::string packFolder;   // folder to pack the game into, instead of playing it
  // Prints what scripts can use instead of playing: all of it, or what has this word in its name or comment.
  std::optional<std::string> listedApi;

  // Throws an error that says in one line what is wrong.
  static PlayOptions Parse(const std::vector<std::string>& arguments);
  static const char* const Usage;
};

// Packs the content, plays it to its end and returns the exit code. Throws if the game can't be played.
int Play(const PlayOptions& options);

}  // namespace Mordane

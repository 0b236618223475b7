#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

// The options of the command line.
struct PlayOptions {
  std::string content;           // the folder with the game; the sample game by default
  std::optional<int64_t> steps;  // ends after this many frames; otherwise the scripts end the game
  int stepMilliseconds = 50;
  bool isRealTime = false;  // waits between the frames; otherwise plays as fast as it can
  bool isQuiet = false;     // no fight log
  bool isVerbose = false;   // prints all of the engine's log, not only warnings and errors
  int32_t seed = 0;         // of the random numbers; the game's clock also starts so many milliseconds later

  bool isNormalStart = false;  // as the game ships, from the splash on; otherwise the scripts start at once
  std::string settings;        // the file with the game's servers
  std::string packFolder;      // folder to pack the game into, instead of playing it

  // Throws an error that says in one line what is wrong.
  static PlayOptions Parse(const std::vector<std::string>& arguments);
  static const char* const Usage;
};

// Packs the content, plays it to its end and returns the exit code. Throws if the game can't be played.
int Play(const PlayOptions& options);

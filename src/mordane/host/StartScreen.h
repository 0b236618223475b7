#pragma once
#include <cstdio>
#include <map>
#include <string>

namespace Mordane {

// Takes the place of the player while the game starts as it ships: prints what the windows show, and answers each
// dialog with its first button.
class StartScreen {
 public:
  explicit StartScreen(std::FILE* out) : output(out) {}

  // Throws if the start can't lead to a game.
  void EndFrame();
  // True while the start waits for servers. Frames should then take their real time, or retries and time-outs come at
  // once.
  bool WaitsForServers() const { return stage == Stage::Servers; }
  bool IsStartOver() const { return stage == Stage::Game; }  // except that the main scene still loads

 private:
  enum class Stage { Splash, Agreement, Servers, Game };
  void AnswerDialog();
  void Show(const char* place, const std::string& text);  // prints it if it is new at this place; empty for nothing

  std::FILE* output;
  Stage stage = Stage::Splash;
  std::map<std::string, std::string> shown;
  float dialogSeconds = 0;
};

}  // namespace Mordane

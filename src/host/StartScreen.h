#pragma once
#include <cstdio>
#include <map>
#include <string>

// Sits before the screen while the game starts as it ships: tells what its windows show, and answers each dialog with
// its first button.
class StartScreen {
 public:
  explicit StartScreen(std::FILE* out) : output(out) {}

  // Throws when the start cannot lead to a game.
  void EndFrame();
  // The servers have their say: frames should take their real time, or retries and time-outs come at once.
  bool WaitsForServers() const { return stage == Stage::Servers; }
  bool IsStartOver() const { return stage == Stage::Game; }  // but for the load of the main scene

 private:
  enum class Stage { Splash, Agreement, Servers, Game };
  void AnswerDialog();
  void Show(const char* place, const std::string& text);  // tells it when it is new there; empty for nothing

  std::FILE* output;
  Stage stage = Stage::Splash;
  std::map<std::string, std::string> shown;
  float dialogSeconds = 0;
};

// Plays a game inside a program of one's own, and tells who won.
#include <cstdio>

#include "fight/battle/Battle.h"
#include "host/Game.h"

int main(int count, char** arguments) {
  const std::string folder = count > 1 ? arguments[1] : "";  // the sample game, unless another is named
  Mordane::Game game({.content = folder});
  while (game.Step()) continue;  // a frame of 0.05 seconds
  const int heroes = 1;          // their camp
  const bool hasWon = Mordane::Battle::GetInstance().GetCharacterCountByCampType(heroes) > 0;
  std::puts(hasWon ? "The heroes have won." : "The heroes have lost.");
}

// Plays a game inside a program of one's own, and tells who dies and who wins.
#include <cstdio>
#include <exception>

#include "mordane/characters/EventSystem.h"
#include "mordane/engine/Application.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/host/Game.h"

// Called for each fighter that joins the battle.
static void OnEnter(Mordane::EventParameter* event) {
  Mordane::Fighter& fighter = *event->Character1;
  Mordane::FightEventManager::RegisterEntityEvent(fighter, [&fighter](Mordane::FightEventArgsAfterDead&) {
    std::printf("%s dies.\n", fighter.GetSceneObject().GetName().c_str());
  });
}

int main(int count, char** arguments) {
  const std::string folder = count > 1 ? arguments[1] : "";  // the sample game, unless another is named
  try {
    Mordane::Game game({.content = folder});
    Mordane::EventSystem::AddListener(Mordane::EventType::AddCharacter, OnEnter);
    while (game.Step()) continue;  // a frame of 0.05 seconds

    // The scripts choose the code with which they quit. After an error at the start, it is 1.
    if (const int code = *Mordane::Application::exitCode) return code;

    const int heroes = 1;  // their camp
    const bool hasWon = Mordane::Battle::GetInstance().GetCharacterCountByCampType(heroes) > 0;
    std::puts(hasWon ? "The heroes have won." : "The heroes have lost.");
  } catch (const std::exception& error) {  // for example, there is no such folder
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}

#pragma once
#include "Mordane.h"

namespace Mordane {

class Character;

// All characters of the process.
class CharacterManager {
 public:
  static Character& CreateCharacter(int configID, int characterCamp, int64_t characterType);
  static void DestroyCharacter(Character& character);  // leaves its battle first
  static void DestroyCharacter(int characterID);
  static void DestroyAllCharacters();
  static Character* GetCharacter(int characterID);  // null once it was destroyed

  static void ShowCharactersByType(int64_t mask);
  static void HideCharactersByType(int64_t mask);

  // Starts the components added since the last frame and ends the flagged ones. Called in each frame by the start
  // object.
  static void Update();

  static Character* GetMainPlayer();  // the player's hero, set by the scripts
  static void SetMainPlayer(Character* character);
};
DESCRIBE_CLASS(CharacterManager)

}  // namespace Mordane

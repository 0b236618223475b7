#pragma once
#include "mordane/foundation/Modules.h"

namespace Mordane {

class Character;
class Fighter;

// Makes, finds and destroys characters, whether they are in the battle or not.
class CharacterManager {
 public:
  // Makes a character without components, in no battle. `configID` is a number of the scripts' own choice,
  // `characterCamp` a FightCampType and `characterType` a CharacterType.
  static Character& CreateCharacter(int configID, int characterCamp, int64_t characterType);
  static void DestroyCharacter(Fighter& fighter);  // leaves its battle first
  static void DestroyCharacter(int characterID);
  static void DestroyAllCharacters();             // all but those with DontDestroy
  static Fighter* GetCharacter(int characterID);  // null once it was destroyed

  static void ShowCharactersByType(int64_t mask);  // the models of all whose CharacterType is in the mask
  static void HideCharactersByType(int64_t mask);

  // Starts the components that were added since the last call. The library calls it in each frame.
  //
  // Also ends the components that are flagged for destruction.
  static void Update();

  static Fighter* GetMainPlayer();  // the player's hero, set by the scripts
  static void SetMainPlayer(Fighter* fighter);
};
DESCRIBE_CLASS(CharacterManager)

}  // namespace Mordane

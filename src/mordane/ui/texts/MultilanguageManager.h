#pragma once
#include "mordane/engine/ui/TextLayout.h"
#include "mordane/foundation/Language.h"

namespace Mordane {

// The game's language, its texts, which the scripts look up, and its fonts. To switch the language, set Language, then
// call Clear and SwitchFont. Each text on the screen changes at its next Refresh.
struct MultilanguageManager {
  using FontCallback = std::function<void(Font*)>;
  static constexpr int NoLanguage = -1;

  // Reads the language and the font offsets from the GameConfig. Throws if a language has two records of offsets.
  static void Initialize();
  static int GetLanguage();  // a LanguageType, or -1 before the game has started
  static void SetLanguage(int language);

  // Returns the text for this id, for which the scripts are asked only once. Empty while they can't be asked yet.
  static std::string GetText(int id);
  static void Clear();       // forgets the texts, so that the scripts are asked again
  static void SwitchFont();  // sends the event RefreshMultilanguage
  // Refreshes the active texts on this object and below it.
  static void RefreshAllMultilingualTexts(SceneObject& root);

  // Each font is loaded only once. If it is there already, the callback runs before the call returns. If the load
  // fails, the callback gets null, and the next call tries again.
  static void LoadCurrentFont(bool isTitle, FontCallback callback);
  // Returns the points that the current language adds to the size of its texts. 0 means the title font, any other index
  // the content font.
  static int GetFontOffset(int fontIndex);
  static bool CheckoutIsOpenAutoFontSize();  // whether texts adapt their size to their boxes

  // Null if the GameConfig has no record for the language. The three functions below then use its second record.
  static const LanguageConfigData* TryGetLanguageConfigData(LanguageType language);
  static std::string GetLanguageAbbreviation(LanguageType language);  // "en"
  static std::string GetCurrentLanguageAbbreviation();
  static std::string getLanguageFontPath(LanguageType language, bool isTitle);
};
DESCRIBE_CLASS(MultilanguageManager)

}  // namespace Mordane

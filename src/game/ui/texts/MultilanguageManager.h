#pragma once
#include "engine/ui/TextLayout.h"
#include "foundation/Language.h"

namespace Mordane {

// The language in which the game speaks: its texts, which the scripts look up, and its fonts. To switch, set the
// language, Clear, and SwitchFont; each text takes the new one up at its next Refresh.
struct MultilanguageManager {
  using FontCallback = std::function<void(Font*)>;
  static constexpr int NoLanguage = -1;

  // Takes the language and the font offsets of the GameConfig. Throws when a language has two offsets.
  static void Initialize();
  static int GetLanguage();  // a LanguageType; NoLanguage before Initialize
  static void SetLanguage(int language);

  // The scripts are asked once for each id. Empty, and asked again later, while they don't run.
  static std::string GetText(int id);
  static void Clear();       // forgets the texts
  static void SwitchFont();  // tells the scripts: RefreshMultilanguage
  // Of all that are shown on this object and below it.
  static void RefreshAllMultilingualTexts(SceneObject& root);

  // Each font is loaded once. The callback runs inside the call when it is there already, and gets none when the load
  // fails; the next request then tries again.
  static void LoadCurrentFont(bool isTitle, FontCallback callback);
  static int GetFontOffset(int fontIndex);   // 0 is the title font, any other that of the body
  static bool CheckoutIsOpenAutoFontSize();  // whether texts fit themselves to their boxes

  // None when the GameConfig has no record of the language. The three below then take its second one.
  static const LanguageConfigData* TryGetLanguageConfigData(LanguageType language);
  static std::string GetLanguageAbbreviation(LanguageType language);
  static std::string GetCurrentLanguageAbbreviation();
  static std::string getLanguageFontPath(LanguageType language, bool isTitle);
};
DESCRIBE_CLASS(MultilanguageManager)

}  // namespace Mordane

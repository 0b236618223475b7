#pragma once
#include "mordane/foundation/Modules.h"

// The languages of the game, and the settings for each.
namespace Mordane {

// The languages that the game knows.
DESCRIBE_ENUM(LanguageType, int32_t, ChineseSimplified, English, ChineseTraditional, Thai, Indonesian, Vietnamese,
              Japanese, Spanish, Portuguese, Korean)

// Where the fonts of a language are.
struct LanguageConfigData {
  LanguageType language{};
  std::string abbreviation;  // also the folder of its fonts
  std::string fontName_title, fontName_content;
};
DESCRIBE(LanguageConfigData, language, abbreviation, fontName_title, fontName_content)

// Points that are added to the designed size of all texts in a language.
struct MultilanguageCommonFontConfig {
  LanguageType Language{};
  int TitleFontOffset = 0, ContentFontOffset = 0;
};
DESCRIBE(MultilanguageCommonFontConfig, Language, TitleFontOffset, ContentFontOffset)

// The language of the device, or English if the game does not have it.
LanguageType GetSystemLanguage();
// The player's stored choice, even if it is no known language; the language of the device if none is stored.
LanguageType GetPreferredLanguage();

}  // namespace Mordane

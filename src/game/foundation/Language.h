#pragma once
#include "Mordane.h"

// The languages of the game, and what is set for each.
namespace Mordane {

DESCRIBE_ENUM(LanguageType, int32_t, ChineseSimplified, English, ChineseTraditional, Thai, Indonesian, Vietnamese,
              Japanese, Spanish, Portuguese, Korean)

// Where the fonts of a language are.
struct LanguageConfigData {
  LanguageType language{};
  std::string abbreviation;  // also the folder of its fonts
  std::string fontName_title, fontName_content;
};
DESCRIBE(LanguageConfigData, language, abbreviation, fontName_title, fontName_content)

// Points that a language adds to the designed size of all texts.
struct MultilanguageCommonFontConfig {
  LanguageType Language{};
  int TitleFontOffset = 0, ContentFontOffset = 0;
};
DESCRIBE(MultilanguageCommonFontConfig, Language, TitleFontOffset, ContentFontOffset)

// That of the device; English where the game does not speak it.
LanguageType GetSystemLanguage();
// The player's stored choice, whatever number it is, or else that of the device.
LanguageType GetPreferredLanguage();

}  // namespace Mordane

#pragma once
#include "engine/ui/Text.h"
#include "foundation/Language.h"

namespace Mordane {

// The size of one text in one language.
struct MultilanguageFontConfig {
  LanguageType Language{};
  int FontSize = 0;
};
DESCRIBE(MultilanguageFontConfig, Language, FontSize)

// A text in the current language, with that language's font and a size that suits it. It is a title if the font with
// which it was designed is one.
class MultilingualText : public Text {
 public:
  // Takes up the current language, as it does whenever it is shown. Nothing before there is one.
  void Refresh();

  void Awake() override;
  void OnEnable() override { Refresh(); }

  int MultilingualTextId = -1;                                     // below 0: it keeps the text that it has
  bool m_IsIgnoreAutoFontSize = false;                             // it always keeps its designed size
  std::vector<MultilanguageFontConfig> m_MultilingualFontConfigs;  // fixed sizes, in place of fitting

 private:
  void RequestFont();
  void ApplySize();

  std::optional<int> originalFontSize;  // known once it has woken
  bool isTitleFont = false;
  bool isReplacingFont = false;
};
DESCRIBE_CLASS(MultilingualText)

// Gives the image on its object the sprite of the player's language. It needs no MultilanguageManager.
class UIMultilanguageImage : public Component {
 public:
  void Awake() override;

  std::vector<Ref<Sprite>> sprites;  // by LanguageType; without one for the language the image stays as it is
};
DESCRIBE(UIMultilanguageImage, sprites)

}  // namespace Mordane

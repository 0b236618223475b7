#pragma once
#include "mordane/engine/ui/Text.h"
#include "mordane/foundation/Language.h"

namespace Mordane {

// The size of one text in one language.
struct MultilanguageFontConfig {
  LanguageType Language{};
  int FontSize = 0;
};
DESCRIBE(MultilanguageFontConfig, Language, FontSize)

// A text in the current language, with that language's font and a size that suits it. The text counts as a title if its
// original font is a title font.
class MultilingualText : public Text {
 public:
  // Switches to the current language. Also called whenever the text is shown. Does nothing while no language is set.
  void Refresh();

  void Awake() override;
  void OnEnable() override { Refresh(); }

  int MultilingualTextId = -1;                                     // below 0, the text stays as it is
  bool m_IsIgnoreAutoFontSize = false;                             // always keeps the original font size
  std::vector<MultilanguageFontConfig> m_MultilingualFontConfigs;  // fixed sizes for some languages

 private:
  void RequestFont();
  void ApplySize();

  std::optional<int> originalFontSize;  // unset before Awake
  bool isTitleFont = false;
  bool isReplacingFont = false;
};
DESCRIBE_CLASS(MultilingualText)

// Gives the image on its object the sprite of the player's language. This does not need the MultilanguageManager.
class UIMultilanguageImage : public Component {
 public:
  void Awake() override;

  std::vector<Ref<Sprite>> sprites;  // by LanguageType; if there is none, the image stays as it is
};
DESCRIBE(UIMultilanguageImage, sprites)

}  // namespace Mordane

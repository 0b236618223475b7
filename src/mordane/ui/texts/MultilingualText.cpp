/*
 * Fits a text to the current language. Awake records the original size and whether the font is a
 * title font, and Refresh then requests the language's font and sets the text. The font may arrive
 * later, and only then is the size worked out again, always from the original one, so that offsets
 * don't add up over several switches.
 */
#include "mordane/ui/texts/MultilingualText.h"

#include "mordane/engine/script/ScriptClass.h"
#include "mordane/ui/texts/MultilanguageManager.h"

namespace Mordane {

void MultilingualText::Awake() {
  Text::Awake();
  originalFontSize = fontSize;
  // This must be read before the first replacement, since the new font's name need not start this
  // way.
  isTitleFont = font && font->name.starts_with("mordane_font_title");
  ApplySize();
}

void MultilingualText::Refresh() {
  if (MultilanguageManager::GetLanguage() == MultilanguageManager::NoLanguage) return;
  if (originalFontSize && !isReplacingFont) RequestFont();  // before Awake, isTitleFont is not known yet
  if (MultilingualTextId >= 0) SetText(MultilanguageManager::GetText(MultilingualTextId));
}

void MultilingualText::RequestFont() {
  isReplacingFont = true;
  const int language = MultilanguageManager::GetLanguage();
  MultilanguageManager::LoadCurrentFont(isTitleFont, [self = Ref(this), language](Font* loaded) {
    if (!self) return;
    // The language was switched during the load, so this font is outdated. isReplacingFont stays
    // true, which keeps Refresh from sending a second request.
    if (MultilanguageManager::GetLanguage() != language) return self->RequestFont();
    self->isReplacingFont = false;
    self->font = loaded;
    self->ApplySize();
  });
}

void MultilingualText::ApplySize() {
  // Needs the size recorded by Awake.
  fontSize = *originalFontSize;
  bestFit = false;
  if (m_IsIgnoreAutoFontSize || !MultilanguageManager::CheckoutIsOpenAutoFontSize()) return;

  const auto language = static_cast<LanguageType>(MultilanguageManager::GetLanguage());
  const auto fixed = std::ranges::find(m_MultilingualFontConfigs, language, &MultilanguageFontConfig::Language);
  if (fixed != m_MultilingualFontConfigs.end()) {
    fontSize = fixed->FontSize;
    return;
  }
  fontSize += MultilanguageManager::GetFontOffset(isTitleFont ? 0 : 1);
  bestFit = true;
  // An original size of 30 with an offset of 4 gives the range 20 to 34, and 50 without an offset
  // gives 30 to 50.
  bestFitMinSize = std::max(20, fontSize - 20);
  bestFitMaxSize = fontSize;
}

void UIMultilanguageImage::Awake() {
  Image* image = GetSceneObject().GetComponent<Image>();
  const Ref<Sprite>& sprite = ElementAt(sprites, static_cast<int>(GetPreferredLanguage()));
  if (image && sprite) image->sprite = sprite;
}

SCRIPT_CLASS(MultilingualText, FIELD(MultilingualTextId), FIELD(m_IsIgnoreAutoFontSize),
             FIELD(m_MultilingualFontConfigs), OPERATION(Refresh))

}  // namespace Mordane

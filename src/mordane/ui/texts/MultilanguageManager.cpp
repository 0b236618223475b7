/*
 * Keeps one shared State with the current language, the texts already looked up, the size offsets
 * and the fonts. Texts come from the scripts and stay in a cache until Clear. Fonts are cached by
 * language and kind: the first request starts the load, later ones join the waiting list, and
 * OnFontLoaded serves them all. Paths and abbreviations come from the GameConfig, so Initialize
 * has to run before the language and the offsets mean anything.
 */
#include "mordane/ui/texts/MultilanguageManager.h"

#include "mordane/characters/EventSystem.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/foundation/GameConfig.h"
#include "mordane/presentation/Timeline.h"
#include "mordane/resources/BuildRules.h"
#include "mordane/resources/LoadComponent.h"
#include "mordane/ui/texts/MultilingualText.h"

namespace Mordane {

namespace {

struct FontSlot {
  // Null until the load has succeeded, and again null after a failure, which lets the next request
  // start a new load.
  Ref<Font> font;
  std::vector<MultilanguageManager::FontCallback> waiting;  // not empty while the font is being loaded
};
using FontKey = std::pair<int, bool>;  // the language, and whether it is the title font

struct State {
  // The timeline holds its own copy of the language, which must not outlive this state.
  ~State() { Timeline::Timeline::effectLanguage = MultilanguageManager::NoLanguage; }

  int language = MultilanguageManager::NoLanguage;
  std::unordered_map<int, std::string> texts;
  std::map<LanguageType, MultilanguageCommonFontConfig> textFontConfigs;
  std::map<FontKey, FontSlot> fonts;
  Ref<Corvane::LoadComponent> loader;  // not the shared loader, which scripts may empty
};
State& Get() { return Corvane::KeptState<State>(); }

LanguageType Current() { return static_cast<LanguageType>(Get().language); }

const LanguageConfigData& ConfigOrFallback(LanguageType language) {
  const LanguageConfigData* own = MultilanguageManager::TryGetLanguageConfigData(language);
  return own ? *own : ElementAt(GameConfig::GetInstance().LanguageConfigDatas, 1);
}

// The font is stored and the waiting list emptied before any callback runs. A callback may
// therefore ask for the font again: it gets the loaded font at once, or after a failure starts a
// new load, without changing the list that this loop walks through.
void OnFontLoaded(FontKey key, Font* font) {
  FontSlot& slot = Get().fonts[key];
  slot.font = font;
  for (const auto& callback : std::exchange(slot.waiting, {}))
    if (callback) Guard("font callback", [&] { callback(font); });
}

}  // namespace

void MultilanguageManager::Initialize() {
  const GameConfig& config = GameConfig::GetInstance();
  SetLanguage(static_cast<int>(config.Language));
  // A record that is already there is not replaced but reported, so a second call on the same
  // State throws too as soon as there are offsets. The language is already set by then.
  for (const MultilanguageCommonFontConfig& offsets : config.LanguageFontConfig)
    if (!Get().textFontConfigs.emplace(offsets.Language, offsets).second)
      throw ValueError(fmt::format("LanguageFontConfig has language {} twice", static_cast<int>(offsets.Language)));
}

int MultilanguageManager::GetLanguage() { return Get().language; }
void MultilanguageManager::SetLanguage(int language) { Timeline::Timeline::effectLanguage = Get().language = language; }

std::string MultilanguageManager::GetText(int id) {
  if (const auto known = Get().texts.find(id); known != Get().texts.end()) return known->second;
  ScriptCall look("Multilanguage_GetMultilingualText");
  // This empty text is not stored, so a later call asks the scripts again.
  if (!look) return "";
  const auto text = RunScript<std::string>(std::move(look), id);
  return Get().texts[id] = text;
}

void MultilanguageManager::Clear() { Get().texts.clear(); }
void MultilanguageManager::SwitchFont() { EventSystem::SendEvent(EventType::RefreshMultilanguage); }

void MultilanguageManager::RefreshAllMultilingualTexts(SceneObject& root) {
  // Refreshing one text may destroy another that is already in the list.
  for (MultilingualText* text : root.GetComponentsInChildren<MultilingualText>())
    if (!text->IsDestroyed()) Guard([&] { return text->Label(); }, [&] { text->Refresh(); });
}

// The callback may run before this returns, or in a later frame, and then for the language that
// was current at the time of the request. A caller that cares must compare the languages itself.
// While the world is ending and there is no loader, the callback is not called at all.
void MultilanguageManager::LoadCurrentFont(bool isTitle, FontCallback callback) {
  State& state = Get();
  if (!state.loader) {
    if (World::isEnding) return;
    state.loader = &Corvane::LoadComponent::CreateKept("FontLoader");
    state.fonts.clear();  // the fonts were released with the previous loader
  }
  const FontKey key{state.language, isTitle};
  FontSlot& slot = state.fonts[key];
  if (slot.font) return callback ? callback(slot.font.Get()) : void();
  // An empty callback is stored as well, because the length of the list tells whether a load is
  // running.
  slot.waiting.push_back(std::move(callback));
  // If three texts ask before the font is there, only the first gets past this line, and one load
  // answers all three in the order of their requests.
  if (slot.waiting.size() > 1) return;
  const std::string path = getLanguageFontPath(Current(), isTitle);
  if (!BuildRuleManager::MatchRule(path)) {  // the loader would never call back
    LogError("no build rule covers the font " + path);
    return OnFontLoaded(key, nullptr);
  }
  // The key is captured and not the slot, since the fonts may be cleared before the load ends.
  // OnFontLoaded looks the slot up anew.
  state.loader->Load<Font>(path, [key](Font* font) { OnFontLoaded(key, font); });
}

int MultilanguageManager::GetFontOffset(int fontIndex) {
  const auto found = Get().textFontConfigs.find(Current());
  // A language without a record leaves the sizes as they are.
  if (found == Get().textFontConfigs.end()) return 0;
  return fontIndex == 0 ? found->second.TitleFontOffset : found->second.ContentFontOffset;
}

bool MultilanguageManager::CheckoutIsOpenAutoFontSize() {
  // Simplified Chinese keeps the original sizes, whatever the GameConfig says.
  return Current() != LanguageType::ChineseSimplified && GameConfig::GetInstance().IsOpenAutoFontSize;
}

const LanguageConfigData* MultilanguageManager::TryGetLanguageConfigData(LanguageType language) {
  const auto& all = GameConfig::GetInstance().LanguageConfigDatas;
  const auto found = std::ranges::find(all, language, &LanguageConfigData::language);
  return found == all.end() ? nullptr : &*found;
}

std::string MultilanguageManager::GetLanguageAbbreviation(LanguageType language) {
  return ConfigOrFallback(language).abbreviation;
}
std::string MultilanguageManager::GetCurrentLanguageAbbreviation() { return GetLanguageAbbreviation(Current()); }

std::string MultilanguageManager::getLanguageFontPath(LanguageType language, bool isTitle) {
  const LanguageConfigData& config = ConfigOrFallback(language);
  // No slash is added after the prefix, so FontPrefixPath has to end with its own. The prefix
  // "fonts/", the abbreviation "en" and the name "title" give "fonts/en/title".
  return GameConfig::GetInstance().FontPrefixPath + config.abbreviation + "/" +
         (isTitle ? config.fontName_title : config.fontName_content);
}

SCRIPT_CLASS(MultilanguageManager, PROPERTY(Language), COMPUTED("SystemLanguage", [] { return GetSystemLanguage(); }),
             OPERATION(Clear), OPERATION(SwitchFont), OPERATION(GetFontOffset), OPERATION(GetLanguageAbbreviation),
             OPERATION(GetCurrentLanguageAbbreviation), OPERATION(getLanguageFontPath),
             OPERATION(RefreshAllMultilingualTexts))

}  // namespace Mordane

#include "mordane/foundation/Language.h"

#include "mordane/engine/Application.h"

namespace Mordane {

LanguageType GetSystemLanguage() {
  if (Application::systemLanguage == "Chinese") return LanguageType::ChineseSimplified;
  for (const Enumerator& language : TypeOf<LanguageType>().enumerators)
    if (language.name == Application::systemLanguage) return static_cast<LanguageType>(language.value);
  return LanguageType::English;
}

LanguageType GetPreferredLanguage() {
  return static_cast<LanguageType>(Preferences::GetInt("local_language", static_cast<int>(GetSystemLanguage())));
}

}  // namespace Mordane

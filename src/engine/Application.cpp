#include "engine/Application.h"

#include <filesystem>

#include "engine/File.h"
#include "engine/Json.h"
#include "engine/Log.h"
#include "engine/ScriptClass.h"

namespace engine {

static std::map<int, std::function<void()>>& LowMemoryHandlers() {
  static std::map<int, std::function<void()>> handlers;
  return handlers;
}

int Application::AddLowMemoryHandler(std::function<void()> handler) {
  static int lastId = 0;
  LowMemoryHandlers().emplace(++lastId, std::move(handler));
  return lastId;
}

void Application::RemoveLowMemoryHandler(int id) { LowMemoryHandlers().erase(id); }

void Application::NotifyLowMemory() {
  const auto handlers = LowMemoryHandlers();  // a handler may remove itself and others
  for (const auto& [id, handler] : handlers)
    if (LowMemoryHandlers().contains(id)) Guard("low memory", handler);
}

using Values = std::map<std::string, int>;

static std::string PreferencesFile() { return Application::persistentFolder + "/preferences.json"; }

static Values ReadPreferences() {
  const std::string file = PreferencesFile();
  if (!std::filesystem::exists(file)) return {};
  try {
    return FromJson<Values>(ReadFile(file), file);
  } catch (const std::exception& error) {
    LogWarning(std::string("the preferences are lost: ") + error.what());
    return {};
  }
}

bool Preferences::Has(const std::string& key) { return ReadPreferences().contains(key); }

int Preferences::GetInt(const std::string& key, int otherwise) {
  const Values values = ReadPreferences();
  const auto found = values.find(key);
  return found == values.end() ? otherwise : found->second;
}

void Preferences::SetInt(const std::string& key, int value) {
  Values values = ReadPreferences();
  values[key] = value;
  WriteFile(PreferencesFile(), ToJson(values));
}

void Preferences::Remove(const std::string& key) {
  Values values = ReadPreferences();
  if (values.erase(key)) WriteFile(PreferencesFile(), ToJson(values));
}

SCRIPT_CLASS(Application, COMPUTED("systemLanguage", [] { return Application::systemLanguage; }),
             COMPUTED("device", [] { return Application::device; }),
             COMPUTED("screenWidth", [] { return Application::screenWidth; }),
             COMPUTED("screenHeight", [] { return Application::screenHeight; }))

SCRIPT_CLASS(Preferences, OPERATION(Has), OPERATION(SetInt), OPERATION(Remove),
             FUNCTION("GetInt", [](const std::string& key, std::optional<int> otherwise) {
               return Preferences::GetInt(key, otherwise.value_or(0));
             }))

}  // namespace engine

#include "engine/Application.h"

#include <filesystem>

#include "engine/Log.h"
#include "engine/files/File.h"
#include "engine/files/Json.h"
#include "engine/script/ScriptClass.h"

namespace engine {

static Handlers<>& LowMemoryHandlers() {
  static Handlers<> handlers;
  return handlers;
}

int Application::AddLowMemoryHandler(std::function<void()> handler) {
  return LowMemoryHandlers().Add(std::move(handler));
}
void Application::RemoveLowMemoryHandler(int id) { LowMemoryHandlers().Remove(id); }
void Application::NotifyLowMemory() { LowMemoryHandlers().Notify("low memory"); }

namespace {

struct StoredPreferences {
  std::map<std::string, int> numbers;
  std::map<std::string, std::string> texts;

  bool Erase(const std::string& key) { return numbers.erase(key) + texts.erase(key) > 0; }
  bool operator==(const StoredPreferences&) const = default;
};
DESCRIBE(StoredPreferences, numbers, texts)

// All preferences, after their file could not be written: until that succeeds, they are only kept here.
struct UnwrittenPreferences {
  std::string file;
  StoredPreferences values;
};
std::optional<UnwrittenPreferences> unwritten;

std::string PreferencesFile() { return Application::persistentFolder + "/local/preferences.json"; }
bool AreUnwritten() { return unwritten && unwritten->file == PreferencesFile(); }

StoredPreferences ReadPreferences() {
  if (AreUnwritten()) return unwritten->values;
  const std::string file = PreferencesFile();
  try {
    if (std::filesystem::exists(file)) return FromJson<StoredPreferences>(ReadFile(file), file);
  } catch (const std::exception& error) {
    LogWarning(std::string("the preferences are lost: ") + error.what());
  }
  return {};
}

// Goes on with a full or read-only disk, which is logged once.
void WritePreferences(const StoredPreferences& changed) {
  const std::string file = PreferencesFile(), text = ToJson(changed);
  try {
    WriteFile(file, text, FileKind::Kept);
    unwritten.reset();
  } catch (const std::exception& error) {
    if (!AreUnwritten()) LogWarning(std::string("the preferences last only until the game ends: ") + error.what());
    unwritten = {file, changed};
  }
}

template <class T>
T ReadPreference(std::map<std::string, T> StoredPreferences::* kind, const std::string& key, const T& otherwise) {
  const auto values = ReadPreferences().*kind;
  const auto found = values.find(key);
  return found == values.end() ? otherwise : found->second;
}

template <class T>
void WritePreference(std::map<std::string, T> StoredPreferences::* kind, const std::string& key, const T& value) {
  const StoredPreferences stored = ReadPreferences();
  StoredPreferences changed = stored;
  changed.Erase(key);
  (changed.*kind)[key] = value;
  if (changed != stored || AreUnwritten()) WritePreferences(changed);
}

}  // namespace

bool Preferences::Has(const std::string& key) { return ReadPreferences().Erase(key); }

int Preferences::GetInt(const std::string& key, int otherwise) {
  return ReadPreference(&StoredPreferences::numbers, key, otherwise);
}
void Preferences::SetInt(const std::string& key, int value) {
  WritePreference(&StoredPreferences::numbers, key, value);
}

std::string Preferences::GetString(const std::string& key, const std::string& otherwise) {
  return ReadPreference(&StoredPreferences::texts, key, otherwise);
}
void Preferences::SetString(const std::string& key, const std::string& value) {
  WritePreference(&StoredPreferences::texts, key, value);
}

void Preferences::Remove(const std::string& key) {
  StoredPreferences stored = ReadPreferences();
  if (stored.Erase(key)) WritePreferences(stored);
}

SCRIPT_CLASS(Application, COMPUTED("systemLanguage", [] { return Application::systemLanguage; }),
             COMPUTED("device", [] { return Application::device; }),
             COMPUTED("screenWidth", [] { return Application::screenWidth; }),
             COMPUTED("screenHeight", [] { return Application::screenHeight; }))

SCRIPT_CLASS(Preferences, OPERATION(Has), OPERATION(SetInt), OPERATION(SetString), OPERATION(Remove),
             FUNCTION("GetString",
                      [](const std::string& key, std::optional<std::string> otherwise) {
                        return Preferences::GetString(key, otherwise.value_or(""));
                      }),
             FUNCTION("GetInt", [](const std::string& key, std::optional<int> otherwise) {
               return Preferences::GetInt(key, otherwise.value_or(0));
             }))

}  // namespace engine

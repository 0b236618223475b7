#pragma once
#include <optional>
#include <string>

namespace Mordane {

// Texts that the SDK keeps in the preferences from run to run. A phone stores them as they are. A desktop, whose files
// anybody can open, encrypts them with a key made from its network address. That hides them only from a casual look.
struct DataStorage {
  static void SaveString(const std::string& key, const std::string& value);
  // Returns a text that can't be decrypted as it is stored.
  static std::optional<std::string> LoadString(const std::string& key);
};

}  // namespace Mordane

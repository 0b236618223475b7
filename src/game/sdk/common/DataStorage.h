#pragma once
#include <optional>
#include <string>

namespace Mordane {

// Texts of the SDK that outlive the process, in the preferences. A phone keeps them as they are; a desktop, whose files
// anybody can open, enciphers them with a key made of its network address. That hides them from a glance, no more.
struct DataStorage {
  static void SaveString(const std::string& key, const std::string& value);
  // A stored text that cannot be deciphered comes as it is.
  static std::optional<std::string> LoadString(const std::string& key);
};

}  // namespace Mordane

#include "sdk/Secrets.h"

#include <nlohmann/json.hpp>

#include "Mordane.h"
#include "engine/files/JsonValue.h"

namespace Mordane {

bool NamesSecret(std::string_view name) {
  const auto isSame = [](unsigned char given, char lower) { return std::tolower(given) == lower; };
  for (const std::string_view word : {"token", "secret", "password", "mackey", "signature", "authdata", "upload_url",
                                      "x-dovra-session", "x-dovra-sign", "x-dovra-key"})
    if (!std::ranges::search(name, word, isSame).empty()) return true;
  return false;
}

static void Mask(Json& value) {
  if (!value.is_structured()) return;
  for (auto field = value.begin(); field != value.end(); ++field) {
    if (value.is_object() && NamesSecret(field.key()))
      *field = "***";
    else
      Mask(*field);
  }
}

std::string MaskSecrets(std::string_view json) {
  if (!NamesSecret(json)) return std::string(json);
  Json value = ParseJson(json);
  if (!value.is_structured()) return "***";
  Mask(value);
  return DumpJson(value);
}

}  // namespace Mordane

// Any answer of a service must be read or refused with a ValueError, and what was read must survive being written and
// read again.
// Watches: src/engine/files/JsonValue.cpp src/game/sdk/bridge/EngineBridge.cpp src/game/sdk/bridge/SafeDictionary.cpp
// Watches: src/game/sdk/account/KelvGAccount.cpp src/game/sdk/cloud/DovraValue.cpp src/game/sdk/cloud/DovraObject.cpp
// Watches: src/game/sdk/Secrets.cpp
#include <nlohmann/json.hpp>

#include "sdk/Secrets.h"
#include "sdk/account/KelvGAccount.h"
#include "sdk/cloud/DovraObject.h"

using namespace Mordane;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size) {
  const std::string_view text(reinterpret_cast<const char*>(bytes), size);
  const Json value = ParseJson(text);
  if (ParseJson(DumpAsciiJson(value)) != value) std::abort();

  const Result result = Result::Parse(text);
  if (checkResultSuccess(result) && !value.is_object()) std::abort();
  result.ToLog();
  const Json masked = FieldOf(ParseJson(MaskSecrets(text)), "sessionToken");
  if (!masked.is_null() && masked != "***") std::abort();
  try {
    KelvGError::In(value);
    KelvGUser::Read(FieldOf(value, "user")).GetLoginType();
  } catch (const ValueError&) {
  }

  DovraJsonConverter::Read(text).Decoded().ToJson();
  return 0;
}

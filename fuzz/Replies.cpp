// Any answer of a service must be read or refused with a ValueError, and what was read must survive being written and
// read again.
// Watches: src/mordane/engine/files/JsonValue.cpp src/mordane/sdk/bridge/EngineBridge.cpp
// Watches: src/mordane/sdk/bridge/SafeDictionary.cpp src/mordane/sdk/account/KelvGAccount.cpp
// Watches: src/mordane/sdk/cloud/DovraValue.cpp src/mordane/sdk/cloud/DovraObject.cpp src/mordane/sdk/Secrets.cpp
#include <nlohmann/json.hpp>

#include "mordane/sdk/Secrets.h"
#include "mordane/sdk/account/KelvGAccount.h"
#include "mordane/sdk/cloud/DovraObject.h"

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

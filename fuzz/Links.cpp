// Any text must be read as an invitation link or refused, and any text in a link must come back unchanged.
// Watches: src/mordane/sdk/friends/QirFriendCore.cpp src/mordane/engine/files/Encoding.cpp
// Watches: src/mordane/engine/net/Http.cpp
#include "mordane/engine/files/Encoding.h"
#include "mordane/sdk/friends/QirFriendCore.h"

using namespace Mordane;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size) {
  const std::string_view text(reinterpret_cast<const char*>(bytes), size);
  try {
    QirFriendCore::ParseFriendInvitationLink(text);
  } catch (const std::invalid_argument&) {
  }

  if (DecodeBase64(EncodeBase64(text)) != text) std::abort();
  const auto info =
      QirFriendCore::ParseFriendInvitationLink("game:?ext=e30=&note=" + PercentEncode(text.substr(0, 4096)));
  if (info.GetIdentity() || (*info.GetQueries())["note"].Text() != text.substr(0, 4096)) std::abort();
  return 0;
}

#pragma once
#include <string_view>

namespace Mordane::Engine {

// Whether the owner of this public key (PEM) signed these bytes, as `openssl dgst -sha256 -sign` does. Throws if the
// key can't be read.
bool IsSigned(std::string_view bytes, std::string_view signature, std::string_view publicKey);

}  // namespace Mordane::Engine

#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace Mordane::Engine {

// Uses the standard alphabet, with padding.
std::string EncodeBase64(std::string_view bytes);
// Returns nullopt if the text is not such an encoding.
std::optional<std::string> DecodeBase64(std::string_view text);

// Digests in lower case. MD5 is only for protocols that require it: it protects nothing.
std::string Md5Hex(std::string_view bytes);
std::string Sha256Hex(std::string_view bytes);

}  // namespace Mordane::Engine

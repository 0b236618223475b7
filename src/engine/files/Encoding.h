#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace engine {

// Uses the standard alphabet, with padding.
std::string EncodeBase64(std::string_view bytes);
// Returns nullopt if the text is not such an encoding.
std::optional<std::string> DecodeBase64(std::string_view text);

// In lower case. Only for protocols that require MD5: it protects nothing.
std::string Md5Hex(std::string_view bytes);

}  // namespace engine

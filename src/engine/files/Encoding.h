#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace engine {

// The standard alphabet, padded.
std::string EncodeBase64(std::string_view bytes);
// None for a text that is not that.
std::optional<std::string> DecodeBase64(std::string_view text);

// In lower case. For protocols that ask for it: it protects nothing.
std::string Md5Hex(std::string_view bytes);

}  // namespace engine

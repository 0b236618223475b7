#include "mordane/engine/files/Encoding.h"

#include <openssl/evp.h>

namespace Mordane::Engine {

static const unsigned char* Unsigned(std::string_view bytes) {
  return reinterpret_cast<const unsigned char*>(bytes.data());
}

std::string EncodeBase64(std::string_view bytes) {
  std::string text((bytes.size() + 2) / 3 * 4, '\0');
  EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()), Unsigned(bytes), static_cast<int>(bytes.size()));
  return text;
}

std::optional<std::string> DecodeBase64(std::string_view text) {
  // The library skips white space and takes "=" for zeros anywhere, so both are refused here.
  const size_t padding = text.ends_with("==") ? 2 : text.ends_with('=');
  if (text.size() % 4 != 0 || text.substr(0, text.size() - padding).find('=') != text.npos) return {};
  std::string bytes(text.size() / 4 * 3, '\0');
  if (text.empty()) return bytes;
  const int size =
      EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()), Unsigned(text), static_cast<int>(text.size()));
  if (std::cmp_not_equal(size, bytes.size())) return {};
  bytes.resize(bytes.size() - padding);
  return bytes;
}

static std::string DigestHex(std::string_view bytes, const EVP_MD* kind) {
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  if (!EVP_Digest(bytes.data(), bytes.size(), digest, &size, kind, nullptr))
    throw std::runtime_error("a digest is not available");
  return fmt::format("{:02x}", fmt::join(digest, digest + size, ""));
}

std::string Md5Hex(std::string_view bytes) { return DigestHex(bytes, EVP_md5()); }
std::string Sha256Hex(std::string_view bytes) { return DigestHex(bytes, EVP_sha256()); }

}  // namespace Mordane::Engine

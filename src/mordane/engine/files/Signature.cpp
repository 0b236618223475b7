#include "mordane/engine/files/Signature.h"

#include <openssl/err.h>
#include <openssl/evp.h>
#include <openssl/pem.h>

namespace Mordane::Engine {

bool IsSigned(std::string_view bytes, std::string_view signature, std::string_view publicKey) {
  const std::unique_ptr<BIO, decltype(&BIO_free)> text(
      BIO_new_mem_buf(publicKey.data(), static_cast<int>(publicKey.size())), BIO_free);
  const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(
      text ? PEM_read_bio_PUBKEY(text.get(), nullptr, nullptr, nullptr) : nullptr, EVP_PKEY_free);
  const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
  const bool isReady =
      key && context && EVP_DigestVerifyInit(context.get(), nullptr, EVP_sha256(), nullptr, key.get()) == 1;
  const auto raw = [](std::string_view view) { return reinterpret_cast<const unsigned char*>(view.data()); };
  const bool isSigned =
      isReady && EVP_DigestVerify(context.get(), raw(signature), signature.size(), raw(bytes), bytes.size()) == 1;
  ERR_clear_error();  // or the next TLS call of this thread would report these errors as its own
  if (!isReady) throw std::runtime_error("the public key is no RSA or EC key in PEM form");
  return isSigned;
}

}  // namespace Mordane::Engine

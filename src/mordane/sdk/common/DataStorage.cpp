/*
 * Keeps texts in the preferences behind a cache of plain texts. On a desktop the stored form is
 * Base64 over DES in CBC mode; elsewhere it is the text itself. The key is worked out anew for
 * each call, so a stored text can be read only while KeyText gives the same key as when it was
 * saved.
 */
#include "mordane/sdk/common/DataStorage.h"

#define OPENSSL_SUPPRESS_DEPRECATED  // the stored form is single DES, which only the old interface has
#include <openssl/des.h>

#include "mordane/engine/Application.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/files/Encoding.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/sdk/ServiceSettings.h"

namespace Mordane {

namespace {

constexpr size_t BlockSize = 8;

struct Cache : std::map<std::string, std::string> {};

uint8_t* BytesOf(std::string& text) { return reinterpret_cast<uint8_t*>(text.data()); }

// The order of the interfaces decides the key. The fallback applies only if there are no
// interfaces at all; an empty result is refused by Cipher.
std::string KeyText() {
  for (const NetworkInterface& one : Application::networkInterfaces)
    if (one.name == "en0" || !one.hardwareAddress.empty()) return one.hardwareAddress;
  return Application::networkInterfaces.empty() ? ServiceSettings::Get().storageFallbackKey.Reveal() : "";
}

// Works in place, so the size must be a multiple of BlockSize. Only the first 8 bytes of the key
// and the vector count. The vector has to be a fresh copy, because DES_ncbc_encrypt overwrites it.
std::string Cipher(std::string blocks, int direction) {
  std::string key = KeyText(), vector = ServiceSettings::Get().storageVector.Reveal();
  if (key.size() < BlockSize || vector.size() < BlockSize) throw std::runtime_error("The storage key is too short");
  DES_key_schedule schedule;
  DES_set_key_unchecked(reinterpret_cast<DES_cblock*>(key.data()), &schedule);
  DES_ncbc_encrypt(BytesOf(blocks), BytesOf(blocks), static_cast<long>(blocks.size()), &schedule,
                   reinterpret_cast<DES_cblock*>(vector.data()), direction);
  return blocks;
}

// Each padding byte holds the number of padding bytes: 5 bytes of text get three 3s, and 8 bytes
// get eight 8s, so the last byte can always be read as the count.
std::string Encipher(const std::string& text) {
  const size_t padding = BlockSize - text.size() % BlockSize;
  return EncodeBase64(Cipher(text + std::string(padding, static_cast<char>(padding)), DES_ENCRYPT));
}

std::string Decipher(const std::string& stored) {
  const std::string blocks = DecodeBase64(stored).value_or("");
  if (blocks.empty() || blocks.size() % BlockSize) throw std::runtime_error("The stored text is not enciphered");
  const std::string text = Cipher(blocks, DES_DECRYPT);
  const size_t padding = static_cast<uint8_t>(text.back());
  if (padding < 1 || padding > BlockSize || !text.ends_with(std::string(padding, text.back())))
    throw std::runtime_error("The stored text was enciphered with another key");
  return text.substr(0, text.size() - padding);
}

}  // namespace

void DataStorage::SaveString(const std::string& key, const std::string& value) {
  std::string stored = Corvane::KeptState<Cache>()[key] = value;
  if (Application::platform == Platform::Desktop) Guard(key, [&] { stored = Encipher(value); });
  Preferences::SetString(key, stored);
}

std::optional<std::string> DataStorage::LoadString(const std::string& key) {
  std::string& cached = Corvane::KeptState<Cache>()[key];
  if (!cached.empty()) return cached;
  if (!Preferences::Has(key)) return {};
  cached = Preferences::GetString(key);
  // The cache is assigned only once Decipher has returned, so after a failure it still holds the
  // stored text.
  if (Application::platform == Platform::Desktop) Guard(key, [&] { cached = Decipher(cached); });
  return cached;
}

}  // namespace Mordane

#pragma once
#include <string>
#include <string_view>

// What no log of the SDK may show: tokens, keys, signatures, passwords, and addresses that grant an upload.
namespace Mordane {

// For the name of a field or a header.
bool NamesSecret(std::string_view name);

// The JSON text with stars for the values of such fields. A text that is no JSON stays as it is, unless it names one.
std::string MaskSecrets(std::string_view json);

}  // namespace Mordane

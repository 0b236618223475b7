#pragma once
#include <string>
#include <string_view>

// What no log of the SDK may show: tokens, keys, signatures, passwords, and addresses that grant an upload.
namespace Mordane {

// Whether a field or a header of this name contains a secret.
bool NamesSecret(std::string_view name);

// Returns the JSON text with stars for the values of such fields. If a text is not JSON but contains such a name, all
// of it becomes stars.
std::string MaskSecrets(std::string_view json);

}  // namespace Mordane

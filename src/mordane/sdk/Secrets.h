#pragma once
#include <string>
#include <string_view>

// What no log of the SDK may show: tokens, keys, signatures, passwords, and addresses that grant an upload.
namespace Mordane {

// Whether a field or a header of this name contains a secret.
bool NamesSecret(std::string_view name);

// Returns a text for the log: JSON with stars for the values of such fields. Of a text that is not JSON, such as an
// error page, returns only the beginning of its first line, or stars if that contains such a name.
std::string MaskSecrets(std::string_view json);

}  // namespace Mordane

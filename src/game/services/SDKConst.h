#pragma once
#include "Mordane.h"

namespace Mordane {

// Scripts read the ids and addresses of the ServiceSettings here too.
struct SDKConst {
  static constexpr int SDK_Uninitialized = 0, SDK_Initializing = 1, SDK_Initialized = 2;
  static constexpr int SDK_NotLogin = 0, SDK_Logining = 1, SDK_Logined = 2, SDK_CancelLogin = 3;
  static constexpr const char* SaveFileName = "mordane_data";
  static constexpr const char* SaveInfoName = "saveinfo";  // the file that counts the saves
};
DESCRIBE_CLASS(SDKConst)

}  // namespace Mordane

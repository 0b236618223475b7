#pragma once
#include "Mordane.h"

namespace Mordane {

// Constants for the scripts, which can also read the ids and addresses of the ServiceSettings here.
struct SDKConst {
  static constexpr int SDK_Uninitialized = 0, SDK_Initializing = 1, SDK_Initialized = 2;
  static constexpr int SDK_NotLogin = 0, SDK_Logining = 1, SDK_Logined = 2, SDK_CancelLogin = 3;
  static constexpr const char* SaveFileName = "mordane_data";
  static constexpr const char* SaveInfoName = "saveinfo";  // the file with the count of the save
};
DESCRIBE_CLASS(SDKConst)

}  // namespace Mordane

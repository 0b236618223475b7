#pragma once
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Constants, and the ids and addresses from the file of settings.
struct SDKConst {
  static constexpr int SDK_Uninitialized = 0, SDK_Initializing = 1, SDK_Initialized = 2;
  static constexpr int SDK_NotLogin = 0, SDK_Logining = 1, SDK_Logined = 2, SDK_CancelLogin = 3;
  static constexpr const char* SaveFileName = "mordane_data";  // the file that is saved in the cloud
  static constexpr const char* SaveInfoName = "saveinfo";      // the file with the number of the save
};
DESCRIBE_CLASS(SDKConst)

}  // namespace Mordane

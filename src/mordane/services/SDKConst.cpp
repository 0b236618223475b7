#include "mordane/services/SDKConst.h"

#include "mordane/engine/script/ScriptClass.h"
#include "mordane/sdk/ServiceSettings.h"

namespace Mordane {

#define CONSTANT(name) COMPUTED(#name, [] { return SDKConst::name; })
#define SETTING(name, field) COMPUTED(#name, [] { return ServiceSettings::Get().field; })

SCRIPT_CLASS(SDKConst, SETTING(Plimbo_APPID, appId), SETTING(Plimbo_ClientID, clientId),
             SETTING(Plimbo_Token, clientToken.Reveal()), SETTING(Kelv_ClientID, clientId),
             SETTING(Plimbo_ServerURL, serverUrl), SETTING(FailWebUrl, pages.game), SETTING(ShopWebUrl, pages.shop),
             SETTING(CrashAgentAppIDForiOS, crashAgentIOS.appId),
             SETTING(CrashAgentAppKeyForiOS, crashAgentIOS.appKey.Reveal()),
             SETTING(CrashAgentAppIDForAndroid, crashAgentAndroid.appId),
             SETTING(CrashAgentAppKeyForiAndroid, crashAgentAndroid.appKey.Reveal()),
             SETTING(CrashAgentUploadUrliOS, crashAgentIOS.uploadUrl),
             SETTING(CrashAgentUploadUrlAndroid, crashAgentAndroid.uploadUrl), CONSTANT(SaveFileName),
             CONSTANT(SaveInfoName), CONSTANT(SDK_Uninitialized), CONSTANT(SDK_Initializing), CONSTANT(SDK_Initialized),
             CONSTANT(SDK_NotLogin), CONSTANT(SDK_Logining), CONSTANT(SDK_Logined), CONSTANT(SDK_CancelLogin))

}  // namespace Mordane

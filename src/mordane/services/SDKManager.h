#pragma once
#include "mordane/foundation/Singleton.h"
#include "mordane/sdk/account/KelvGAccount.h"
#include "mordane/services/SDKConst.h"
#include "mordane/services/SDKMomentModule.h"
#include "mordane/services/SDKZundDBModule.h"

namespace Mordane {

class QirUser;
class SDKChatModule;
class SDKFriendModule;
class SDKGameSaveModule;

// Where the player is. All fields are null until the service has answered.
struct AddressInfo : Counted {
  std::optional<std::string> city, countryCode, timeZone, locationInfoType;
};
DESCRIBE(AddressInfo, city, countryCode, timeZone, locationInfoType)

// The data of the logged-in user, which the scripts send to their game server.
struct KelvSDKLoginParam : Counted {
  KelvSDKLoginParam() = default;
  explicit KelvSDKLoginParam(const KelvGUser& user);
  std::optional<std::string> userId, sub, name, loginType, avatar, nickName, kid, tokenType, macKey, macAlgorithm;
};
DESCRIBE(KelvSDKLoginParam, userId, sub, name, loginType, avatar, nickName, kid, tokenType, macKey, macAlgorithm)

// The game's access to the online services: the account, saves, chat, friends, ranks, the feed and analytics. The start
// and the login end in later frames; SdkState and LoginState tell how.
//
// Passes the scripts' calls on to its modules.
class SDKManager : public Corvane::SingletonComponent<SDKManager> {
 public:
  // Starts the SDK. After a failure, SdkState is SDK_Uninitialized again, and Init may be called anew.
  void Init();
  int GetSdkState() const { return sdkState; }  // SDKConst::SDK_Uninitialized, SDK_Initializing or SDK_Initialized
  void GetSDKInitState();                       // asks the native side, whose reply sets the state
  static void InitCrashAgentSDK();

  // Both logins forget the last user first. `callback` runs once the new user's cloud saves have been checked. Login
  // shows the native screen, and sends SDKLogin with value1 = 1 after a success and 2 after a failure.
  void Login(KelvGAccount::OnUser callback = {});
  // Sends no event: LoginState ends as SDK_Logined, SDK_CancelLogin or SDK_NotLogin.
  void LoginWithoutUI(LoginType type, KelvGAccount::OnUser callback = {});
  // Logs the player out, or cancels a login that is under way. The event SDKLogOut follows.
  static void LogOut();
  bool HasLoggedOut() const { return hasLoggedOut; }  // since the last login began
  // Forgets the user, and the user's data in all modules.
  void ResetData();
  static void OpenKelvUserCenter() { KelvGAccount::OpenUserCenter(); }
  static void OpenUnregister() { KelvGAccount::OpenUnregister(); }

  // The id of the player who is logged in, or an empty text.
  std::string GetUserID() const { return kelvUserInfo ? kelvUserInfo->userId : ""; }
  // The address of the player's picture, or an empty text.
  std::string GetAvaterURL() const { return kelvUserInfo ? kelvUserInfo->avatar : ""; }
  // The player's nickname, as it was at the login.
  std::string GetUserName() const;
  Task<> SetNickName(std::string nickName);

  // Fills the address info. `callback` is not called if the region is unknown.
  void GetRegionInfo(std::function<void()> callback = {});
  AddressInfo& GetAddressInfo() const { return *addressInfo; }
  static void CheckUpdate();  // opens the game's page in the store

  bool GetIsAgreeProtocol() const { return isAgreeProtocol; }  // whether the player agrees to the privacy terms
  void SetIsAgreeProtocol(bool agrees);
  // Whether the player plays. Set it to true when play begins: saves count the time from then.
  bool GetIsEnterGame() const { return isEnterGame; }
  void SetIsEnterGame(bool hasEntered);

  // Scripts call the operations for saves, analytics, ranks and the feed on the manager itself.
  SDKGameSaveModule& GetGameSaveModule() const;
  SDKChatModule& GetChatModule() const;
  SDKFriendModule& GetFriendModule() const;
  static void InitZundDB(const std::string& version) { SDKZundDBModule::InitZundDB(version, "Google", false); }
  // Sends the player's report to the publisher's support.
  void Report() const;

  // Sets the functions for the outcome of all later shares. Each is called with `tbl`.
  static void SetShareCallback(ScriptValue tbl, ScriptValue success, ScriptValue cancel, ScriptValue failed);
  static void ClearShareCallback() { SetShareCallback({}, {}, {}, {}); }
  // Shares a picture by its path or, with a message, a link.
  static void Share(ShareFlavors flavor, const std::string& uri, const std::optional<std::string>& message = {});

  // Takes chat and friends offline. Also called when the manager is destroyed.
  void CloseModules();

  void Awake() override;
  void OnDestroy() override;
  SDKManager();

  int LoginState = SDKConst::SDK_NotLogin;      // SDKConst::SDK_NotLogin, SDK_Logining, SDK_Logined or SDK_CancelLogin
  Ref<KelvSDKLoginParam> LoginParam;            // the player who is logged in, or null
  LoginType GetLoginType = LoginType::Default;  // of the logged-in user

 private:
  void InitSDK();
  void KelvSDKCallBack(KelvGUserStatusCodeType code);
  void BeginLogin();
  void TakeUser(const KelvGUser& user, KelvGAccount::OnUser callback);
  Task<> SetQirUser();

  std::shared_ptr<const KelvGUser> kelvUserInfo;  // each login creates a new one, so compare it after a wait
  std::shared_ptr<QirUser> qirUserInfo;
  std::string qirNickName;
  int sdkState = SDKConst::SDK_Uninitialized;
  bool isAgreeProtocol = false;
  bool isEnterGame = false;
  bool isStatusCallbackSet = false;
  bool hasLoggedOut = false;
  int quitHandler = 0;
  const Ref<SDKGameSaveModule> gameSaveModule;
  const Ref<AddressInfo> addressInfo = New<AddressInfo>();
  const Ref<SDKChatModule> chatModule;
  const Ref<SDKFriendModule> friendModule;
};
DESCRIBE_CLASS(SDKManager)

}  // namespace Mordane

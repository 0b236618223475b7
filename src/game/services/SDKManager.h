#pragma once
#include "foundation/Singleton.h"
#include "sdk/account/KelvGAccount.h"
#include "services/SDKConst.h"
#include "services/SDKMomentModule.h"
#include "services/SDKZundDBModule.h"

namespace Mordane {

class QirUser;
class SDKChatModule;
class SDKFriendModule;
class SDKGameSaveModule;

// Where the player is; all absent until the first answer.
struct AddressInfo : Counted {
  std::optional<std::string> city, countryCode, timeZone, locationInfoType;
};
DESCRIBE(AddressInfo, city, countryCode, timeZone, locationInfoType)

// The logged-in user, for the scripts to show to their game server.
struct KelvSDKLoginParam : Counted {
  KelvSDKLoginParam() = default;
  explicit KelvSDKLoginParam(const KelvGUser& user);
  std::optional<std::string> userId, sub, name, loginType, avatar, nickName, kid, tokenType, macKey, macAlgorithm;
};
DESCRIBE(KelvSDKLoginParam, userId, sub, name, loginType, avatar, nickName, kid, tokenType, macKey, macAlgorithm)

// The game's one door to the online services: it starts them, logs the player in, keeps who that is, and hands the
// scripts' calls to its modules. Start and login answer in later frames, through their states.
class SDKManager : public Corvane::SingletonComponent<SDKManager> {
 public:
  // Starts the SDK. After a failure the state is SDK_Uninitialized again, and Init may be called anew.
  void Init();
  int GetSdkState() const { return sdkState; }
  void GetSDKInitState();  // asks the native side, whose answer sets the state
  static void InitCrashAgentSDK();

  // Both forget the last user first. `callback` runs once the new one's cloud saves have been looked up.
  // With the native screen; sends SDKLogin with value1 1 for a success and 2 for a failure.
  void Login(KelvGAccount::OnUser callback = {});
  // Sends no event: LoginState ends as SDK_Logined, SDK_CancelLogin or SDK_NotLogin.
  void LoginWithoutUI(LoginType type, KelvGAccount::OnUser callback = {});
  // The user is forgotten, and SDKLogOut sent, when the native side reports it.
  static void LogOut() { KelvGAccount::Logout(); }
  // Forgets the user, and all that the modules hold of them.
  void ResetData();
  static void OpenKelvUserCenter() { KelvGAccount::OpenUserCenter(); }
  static void OpenUnregister() { KelvGAccount::OpenUnregister(); }

  // Empty while nobody is logged in.
  std::string GetUserID() const { return kelvUserInfo ? kelvUserInfo->userId : ""; }
  std::string GetAvaterURL() const { return kelvUserInfo ? kelvUserInfo->avatar : ""; }
  // The nickname of the cloud user as it was at the login, or else that of the account.
  std::string GetUserName() const;
  Task<> SetNickName(std::string nickName);

  // Fills the address info; `callback` is not called for an answer without a region.
  void GetRegionInfo(std::function<void()> callback = {});
  AddressInfo& GetAddressInfo() const { return *addressInfo; }
  static void CheckUpdate();  // opens the game's page in the store

  bool GetIsAgreeProtocol() const { return isAgreeProtocol; }
  void SetIsAgreeProtocol(bool agrees);
  bool GetIsEnterGame() const { return isEnterGame; }
  void SetIsEnterGame(bool hasEntered);  // the played time of the saves counts from here

  // The scripts reach the operations of saves, analytics, ranks and feed as those of the manager itself.
  SDKGameSaveModule& GetGameSaveModule() const;
  SDKChatModule& GetChatModule() const;
  SDKFriendModule& GetFriendModule() const;
  static void InitZundDB(const std::string& version) { SDKZundDBModule::InitZundDB(version, "Google", false); }
  // The player's report to the maker's support.
  void Report() const;

  // Each function is called with `tbl`, for this share and all later ones.
  static void SetShareCallback(ScriptValue tbl, ScriptValue success, ScriptValue cancle, ScriptValue failed);
  static void ClearShareCallback() { SetShareCallback({}, {}, {}, {}); }
  // A picture by its path; with a message, a link.
  static void Share(ShareFlavors flavor, const std::string& uri, const std::optional<std::string>& message = {});

  // Takes chat and friends offline, as the end of the manager does.
  void CloseModules();

  void Awake() override;
  void OnDestroy() override;
  SDKManager();

  int LoginState = SDKConst::SDK_NotLogin;
  Ref<KelvSDKLoginParam> LoginParam;
  LoginType GetLoginType = LoginType::Default;  // of the logged-in user

 private:
  void InitSDK();
  void KelvSDKCallBack(KelvGUserStatusCodeType code);
  void BeginLogin();
  void TakeUser(const KelvGUser& user, KelvGAccount::OnUser callback);
  Task<> SetQirUser();

  std::shared_ptr<const KelvGUser> kelvUserInfo;  // each login makes a new one: compare it after a wait
  std::shared_ptr<QirUser> qirUserInfo;
  std::string qirNickName;
  int sdkState = SDKConst::SDK_Uninitialized;
  bool isAgreeProtocol = false;
  bool isEnterGame = false;
  bool hearsStatus = false;
  int quitHandler = 0;
  const Ref<SDKGameSaveModule> gameSaveModule;
  const Ref<AddressInfo> addressInfo = New<AddressInfo>();
  const Ref<SDKChatModule> chatModule;
  const Ref<SDKFriendModule> friendModule;
};
DESCRIBE_CLASS(SDKManager)

}  // namespace Mordane

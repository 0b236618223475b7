/*
 * Runs the start of the SDK, the logins and the logout, and gives scripts one object for the
 * online services. Init has to come before a logout, since it registers the callback that turns
 * the account's LOGOUT status into ResetData and the event SDKLogOut. Both logins clear the old
 * state in BeginLogin; a success goes to TakeUser, which stores the user, fetches the cloud
 * profile and starts the save steps that end in the caller's callback. kelvUserInfo marks the
 * current login: it is null while nobody is logged in, and SetQirUser compares it after its wait.
 */
#include "mordane/services/SDKManager.h"

#include "mordane/characters/EventSystem.h"
#include "mordane/engine/Application.h"
#include "mordane/engine/Clock.h"
#include "mordane/resources/FileSystemUtility.h"
#include "mordane/sdk/ServiceSettings.h"
#include "mordane/sdk/crash/ZundOrrin.h"
#include "mordane/services/SDKChatModule.h"
#include "mordane/services/SDKGameSaveModule.h"
#include "mordane/services/ScriptTasks.h"

// Replies come in later frames, so each handler holds a reference to the manager.
namespace Mordane {

namespace {

// "Chinese" and "ChineseSimplified" both give ZH_CN. A language that is not in the table, such as
// "French", gives EN.
LangType SystemLangType() {
  static const std::map<std::string, LangType> spoken = {
      {"Chinese", LangType::ZH_CN}, {"ChineseSimplified", LangType::ZH_CN}, {"ChineseTraditional", LangType::ZH_TW},
      {"Thai", LangType::TH},       {"Indonesian", LangType::ID},           {"Korean", LangType::KR},
      {"Japanese", LangType::JP},   {"Portuguese", LangType::PT},           {"Spanish", LangType::ES}};
  const auto found = spoken.find(Application::systemLanguage);
  return found == spoken.end() ? LangType::EN : found->second;
}

// Login types that the game does not offer are reported by their number.
std::string AnalyticsName(LoginType type) {
  const bool isOffered = type != LoginType::Facebook && type != LoginType::LINE && type != LoginType::Twitter;
  return isOffered ? KelvGUser::GetLoginTypeString(type) : std::to_string(static_cast<int>(type));
}

void SendLoginEvent(int outcome) {
  EventParameter& parameter = EventSystem::GetDefaultParameter();
  parameter.value1 = outcome;
  EventSystem::SendEvent(EventType::SDKLogin, parameter);
}

// One set serves all shares. SetShareCallback replaces it as a whole, and the relays look it up
// only when a result arrives, so a share begun before the replacement reports to the new
// functions.
struct MorDaneShareCallback {
  ScriptValue tbl, shareSuccessCallback, shareCancelCallback, shareFailedCallback;

  // Calls the function that is set when the result comes.
  static auto Relay(ScriptValue MorDaneShareCallback::* function) {
    // Accepts and drops whatever arguments the SDK passes, so that one relay fits the success,
    // cancel and failure callbacks alike.
    return [function](const auto&...) {
      // A copy, so that a script function which sets or clears the callbacks does not change this
      // set while it is in use.
      const MorDaneShareCallback set = Corvane::KeptState<MorDaneShareCallback>();
      set.tbl ? (set.*function).Call(set.tbl) : (set.*function).Call();
    };
  }
};

}  // namespace

KelvSDKLoginParam::KelvSDKLoginParam(const KelvGUser& user)
    : userId(user.userId),
      sub(user.sub),
      name(user.name),
      loginType(user.loginType),
      avatar(user.avatar),
      nickName(user.nickName),
      kid(user.token.kid),
      tokenType(user.token.tokenType),
      macKey(user.token.macKey),
      macAlgorithm(user.token.macAlgorithm) {}

// The header only forward-declares the module types, so they are created here. The references to
// them are const: a login resets the modules but does not replace them, and what the getters
// return stays valid as long as the manager lives.
SDKManager::SDKManager()
    : gameSaveModule(New<SDKGameSaveModule>()),
      chatModule(New<SDKChatModule>()),
      friendModule(New<SDKFriendModule>()) {}

SDKGameSaveModule& SDKManager::GetGameSaveModule() const { return *gameSaveModule; }
SDKChatModule& SDKManager::GetChatModule() const { return *chatModule; }
SDKFriendModule& SDKManager::GetFriendModule() const { return *friendModule; }

void SDKManager::Awake() {
  SingletonComponent::Awake();
  // A second component must not replace the hooks or add another quit handler.
  if (&GetInstance() != this) return;
  // These outlive the manager, so that what scripts save while the world ends still goes to the player's folder.
  FileSystemUtility::getUserID = [this, held = Ref(this)] { return GetUserID(); };
  // Evaluated at each call, so the chat gets the present user; after ResetData that is a null
  // qirUserInfo with empty texts.
  SDKChatModule::getPlayer = [this, held = Ref(this)] {
    return SDKChatModule::Player{qirUserInfo, GetUserName(), GetAvaterURL(), friendModule};
  };
  // Both hooks hold a reference to the manager and would keep it alive, so they are cleared along
  // with the singletons.
  Corvane::OnResetSingletons([] {
    FileSystemUtility::getUserID = nullptr;
    SDKChatModule::getPlayer = nullptr;
  });
  quitHandler = Application::onQuit.Add([] {
    CrashAgent::UnregisterExceptionHandler();
    ZundOrrin::UnregisterExceptionHandler();
  });
}

void SDKManager::OnDestroy() {
  Application::onQuit.Remove(quitHandler);
  CloseModules();
}

// Scripts reach this under the name OnDestroy, and the manager's own OnDestroy calls it too, so it
// can run twice. The save module is left alone.
void SDKManager::CloseModules() {
  chatModule->OnDestroy();
  friendModule->OnDestroy();
}

void SDKManager::Init() {
  // Init may be called again after a failed start. A second registration would handle each status
  // change twice and send its event twice.
  if (!std::exchange(isStatusCallbackSet, true))
    KelvGAccount::AddUserStatusChangeCallback(
        [this, held = Ref(this)](KelvGUserStatusCodeType code, const std::string&) { KelvSDKCallBack(code); });
  SetIsAgreeProtocol(true);
  InitSDK();
}

void SDKManager::InitSDK() {
  KelvGCommon::SetLanguage(SystemLangType());
  sdkState = SDKConst::SDK_Initializing;
  KelvGCommon::InitSDK([this, held = Ref(this)](bool isSuccess, const std::string&) {
    sdkState = isSuccess ? SDKConst::SDK_Initialized : SDKConst::SDK_Uninitialized;
    // The feed, the region and the opening event need a started SDK, so a failure only sets the
    // state back, which lets the caller try again.
    if (!isSuccess) return;
    SetIsAgreeProtocol(true);
    SDKMomentModule::InitZundMoment(ServiceSettings::Get().clientId, false);
    GetRegionInfo();
    KelvGCommon::TrackEvent("af_app_opened");
  });
}

// Until the reply comes, GetSdkState still returns the old state.
void SDKManager::GetSDKInitState() {
  KelvGCommon::IsInitialized([this, held = Ref(this)](bool isInitialized) {
    sdkState = isInitialized ? SDKConst::SDK_Initialized : SDKConst::SDK_Uninitialized;
  });
}

void SDKManager::InitCrashAgentSDK() {
  const CrashAgentSettings& agent = ServiceSettings::Get().crashAgentAndroid;
  CrashAgent::Start(agent.appId, agent.uploadUrl);
}

void SDKManager::KelvSDKCallBack(KelvGUserStatusCodeType code) {
  if (code == KelvGUserStatusCodeType::BIND) EventSystem::SendEvent(EventType::SDKBindChangeCode);
  if (code == KelvGUserStatusCodeType::UNBIND) EventSystem::SendEvent(EventType::SDKUnBindChangeCode);
  if (code != KelvGUserStatusCodeType::LOGOUT) return;
  // Has to be read before ResetData, which sets SDK_NotLogin. Example: LogOut is followed at once
  // by Login, and the LOGOUT status arrives while the state is SDK_Logining; the new login must
  // keep that state.
  const bool isLoggingIn = LoginState == SDKConst::SDK_Logining;
  ResetData();
  if (isLoggingIn) LoginState = SDKConst::SDK_Logining;  // that login goes on: the logout is the last player's
  // Sent after the reset, so listeners already find an empty GetUserID.
  EventSystem::SendEvent(EventType::SDKLogOut);
}

// Drops what belongs to the user; the SDK state, the address info and the consent stay. The user
// is cleared before the modules are reset, so during ResetAll GetUserID is already empty. Clearing
// kelvUserInfo also makes a waiting SetQirUser stop.
void SDKManager::ResetData() {
  LoginState = SDKConst::SDK_NotLogin;
  LoginParam = nullptr;
  kelvUserInfo = nullptr;
  qirUserInfo = nullptr;
  qirNickName.clear();
  PlayerModule::ResetAll();
}

void SDKManager::LogOut() {
  SDKManager& sdk = GetInstance();
  sdk.hasLoggedOut = true;
  // Must precede Logout: KelvSDKCallBack keeps a login going if it sees SDK_Logining, and this
  // logout is meant for that very login.
  if (sdk.LoginState == SDKConst::SDK_Logining) sdk.LoginState = SDKConst::SDK_CancelLogin;
  // The user's data stays until the account reports LOGOUT, and KelvSDKCallBack then resets it.
  KelvGAccount::Logout();
}

void SDKManager::BeginLogin() {
  ResetData();
  // Set after ResetData, which would overwrite it with SDK_NotLogin.
  LoginState = SDKConst::SDK_Logining;
  hasLoggedOut = false;
}

void SDKManager::Login(KelvGAccount::OnUser callback) {
  BeginLogin();
  const auto succeed = [this, held = Ref(this), callback](const KelvGUser& user) {
    TakeUser(user, callback);
    // Comes when the user is known, while the save steps may still be running. Whoever needs the
    // save file must wait for `callback` instead.
    SendLoginEvent(1);
    GetRegionInfo();
  };
  KelvGAccount::Login({LoginType::Plimbo, LoginType::Guest}, succeed, [this, held = Ref(this)](const KelvGError&) {
    ResetData();
    SendLoginEvent(2);
  });
}

void SDKManager::LoginWithoutUI(LoginType type, KelvGAccount::OnUser callback) {
  BeginLogin();
  const auto succeed = [this, held = Ref(this), callback](const KelvGUser& user) {
    // The crash reporters get the id first, so that a crash while the user is being taken over is
    // already filed under it.
    CrashAgent::SetUserId(user.userId);
    ZundOrrin::SetGamePlayer(user.userId);
    TakeUser(user, callback);
    GetRegionInfo();
  };
  KelvGAccount::LoginByType(type, succeed, [this, held = Ref(this)](const KelvGError& error) {
    ResetData();
    // ResetData leaves SDK_NotLogin, which stands for other errors; a cancelled login is marked
    // afterwards so that it can be told apart.
    if (error.code == KelvGError::Cancelled) LoginState = SDKConst::SDK_CancelLogin;
  });
}

void SDKManager::TakeUser(const KelvGUser& user, KelvGAccount::OnUser callback) {
  // Resets once more, since a script or another login may have fetched data for the last user during the login.
  ResetData();
  // A new object even if the same player logs in again, so that comparing pointers tells two
  // logins apart.
  kelvUserInfo = std::make_shared<const KelvGUser>(user);
  LoginParam = New<KelvSDKLoginParam>(user);
  GetLoginType = user.GetLoginType();
  // Reads kelvUserInfo and GetLoginType, so both are set before. The save steps do not wait for
  // it.
  Detach(SetQirUser());
  KelvGCommon::TrackUser(user.userId);
  LoginState = SDKConst::SDK_Logined;
  // The three save steps run in this order, each started by the success of the one before. They
  // need the user set above, because the save folder depends on GetUserID. If a step fails,
  // `callback` does not run, though LoginState is already SDK_Logined.
  gameSaveModule->InitLocalSaveInfo();
  Detach(gameSaveModule->GetCurrentSaves([saves = gameSaveModule, callback, user] {
    Detach(saves->GetLatestSaveData([callback, user] {
      if (callback) callback(user);
    }));
  }));
}

Task<> SDKManager::SetQirUser() {
  const Ref held = this;
  const auto account = kelvUserInfo;
  // The local copy keeps the cloud user alive if ResetData clears qirUserInfo during the fetch.
  const auto cloudUser = qirUserInfo = Require(QirUser::GetCurrent(), "current user");
  co_await cloudUser->Fetch();
  // Another login or a logout has happened meanwhile. Going on would give this nickname to the
  // wrong player.
  if (kelvUserInfo != account) co_return;
  qirNickName = cloudUser->GetText("nickname");
  SDKZundDBModule::SetZundDBInfo(account->userId, GetUserName(), AnalyticsName(GetLoginType));
}

// The cloud nickname wins once it is fetched. Before that, or if it is empty, the account's
// nickname is used, and without a user the text is empty.
std::string SDKManager::GetUserName() const {
  if (qirUserInfo && !qirNickName.empty()) return qirNickName;
  return kelvUserInfo ? kelvUserInfo->nickName : "";
}

// Leaves qirNickName as it is, so GetUserName returns the old name until the next login. Nothing
// of the manager is used after the wait, so no reference to it is held.
Task<> SDKManager::SetNickName(std::string nickName) {
  if (nickName.empty()) co_return;
  const auto cloudUser = qirUserInfo = QirFriendCore::GetCurrentUser();
  cloudUser->Set("nickname", nickName);
  co_await cloudUser->Save();
}

// Fills the existing object in place, so scripts that already hold the address info see the new
// values. An unknown region leaves the earlier ones.
void SDKManager::GetRegionInfo(std::function<void()> callback) {
  KelvGCommon::GetRegionInfo([address = addressInfo, callback](const std::optional<KelvGRegionInfo>& region) {
    if (!region) return;
    address->city = region->city;
    address->countryCode = region->countryCode;
    address->timeZone = region->timeZone;
    address->locationInfoType = region->locationInfoType;
    if (callback) callback();
  });
}

void SDKManager::CheckUpdate() { Application::OpenUrl(ServiceSettings::Get().pages.shop); }

void SDKManager::SetIsAgreeProtocol(bool agrees) {
  isAgreeProtocol = agrees;
  Preferences::SetInt("IsAgreeProtocol", agrees);
}

// Each call with true restarts the count: entering at an uptime of 120 seconds makes the played
// time count from 120. A call with false leaves the starting time alone.
void SDKManager::SetIsEnterGame(bool hasEntered) {
  isEnterGame = hasEntered;
  if (hasEntered) gameSaveModule->SetEnterGameTime(Clock::UptimeSeconds());
}

void SDKManager::Report() const {
  KelvGCommon::Report("plimbo", kelvUserInfo ? kelvUserInfo->userId : "no_login",
                      kelvUserInfo ? kelvUserInfo->name : "no_login");
}

void SDKManager::SetShareCallback(ScriptValue tbl, ScriptValue success, ScriptValue cancel, ScriptValue failed) {
  Corvane::KeptState<MorDaneShareCallback>() = {tbl, success, cancel, failed};
}

// The presence of `message` decides, not its content: an empty message still shares a link.
void SDKManager::Share(ShareFlavors flavor, const std::string& uri, const std::optional<std::string>& message) {
  using Set = MorDaneShareCallback;
  const KelvGShareCallback relay{Set::Relay(&Set::shareSuccessCallback), Set::Relay(&Set::shareCancelCallback),
                                 Set::Relay(&Set::shareFailedCallback)};
  message ? KelvGCommon::Share(flavor, uri, *message, relay) : KelvGCommon::Share(flavor, uri, relay);
}

// An operation of a module or a service that scripts call on the manager.
#define FORWARD(Target, name) OnInstance(Operation(#name, &Target::name))

// FORWARD lets scripts call a function of another class on the manager: FORWARD(ZundDB, UserAdd)
// registers ZundDB::UserAdd under the name "UserAdd".
SCRIPT_CLASS(SDKManager, READ_ONLY(Instance), READ_ONLY(SdkState), FIELD(LoginState), FIELD(LoginParam),
             PROPERTY(IsAgreeProtocol), PROPERTY(IsEnterGame), OPERATION(Init), OPERATION(GetUserID),
             OPERATION(GetUserName), OPERATION(GetAvaterURL), OPERATION(GetAddressInfo), STATIC_ON_INSTANCE(LogOut),
             STATIC_ON_INSTANCE(OpenUnregister), STATIC_ON_INSTANCE(CheckUpdate), OPERATION(Report),
             FUNCTION("SetNickName",
                      [](SDKManager& self, std::optional<std::string> name) {
                        // A missing name becomes an empty one, which SetNickName ignores.
                        Detach(self.SetNickName(name.value_or("")));
                      }),
             FUNCTION("OnDestroy", [](SDKManager& self) { self.CloseModules(); }),
             FUNCTION("EnterGame", [](SDKManager&) {}),                                 // does nothing
             FUNCTION("QuitGame", [](SDKManager&) {}),                                  // does nothing
             FUNCTION("SelectFriend", [](SDKManager&, std::optional<std::string>) {}),  // does nothing

             // Tracking. An event with a name alone goes to the core service, one with properties to the analytics.

             FORWARD(KelvGCommon, TrackEvent), FORWARD(KelvGCommon, TrackUser), FORWARD(KelvGCommon, TrackRole),
             FORWARD(KelvGCommon, TrackAchievement), FORWARD(KelvGCommon, EventCompletedTutorial),
             FORWARD(KelvGCommon, EventCreateRole), FORWARD(KelvGCommon, StoreReview),
             // Saves, chat and friends.

             // `check` returns whether the save file is intact. Without it nothing is uploaded. It also judges a
             // download whose size the cloud has not told. Later calls do nothing.
             FUNCTION("SetCheckGameFileFunc",
                      [](SDKManager& self, std::function<bool()> check) {
                        self.GetGameSaveModule().SetCheckGameFileFunc(check);
                      }),
             // Uploads the save file with this name, unless the cloud has a newer save. Call WriteSaveInfo before.
             FUNCTION("GameSave", [](SDKManager& self,
                                     const std::string& file) { Detach(self.GetGameSaveModule().GameSave(file)); }),
             // Counts a new save if the save file has changed. Call it whenever the file was written.
             FUNCTION("WriteSaveInfo", [](SDKManager& self) { self.GetGameSaveModule().WriteSaveInfo(); }),
             OPERATION(GetChatModule), OPERATION(GetFriendModule),
             // Whether this player is a friend.
             FUNCTION("IsFriendShip",
                      [](SDKManager& self, const std::string& id) { return self.GetFriendModule().IsFriendShip(id); }),
             // Analytics and ranks.

             FORWARD(ZundDB, TrackEvent), FORWARD(ZundDB, RegisterStaticProperties),
             FORWARD(ZundDB, UnregisterStaticProperty), FORWARD(ZundDB, ClearStaticProperties),
             FORWARD(SDKZundDBModule, RegisterDynamicProperties), FORWARD(ZundDB, DeviceInitialize),
             FORWARD(ZundDB, DeviceUpdate), FORWARD(ZundDB, DeviceAdd), FORWARD(ZundDB, UserInitialize),
             FORWARD(ZundDB, UserUpdate), FORWARD(ZundDB, UserAdd), FORWARD(SDKZundDBModule, GetRank),
             FORWARD(SDKZundDBModule, GetRankingList), FORWARD(SDKZundDBModule, UpdateStatistics),
             // The feed, and sharing.

             FORWARD(SDKMomentModule, FetchNotification), FORWARD(SDKMomentModule, OpenMoment),
             FORWARD(SDKMomentModule, DirectlyOpen), FORWARD(SDKMomentModule, CloseMoment),
             FORWARD(SDKMomentModule, PublishMoment), STATIC_ON_INSTANCE(SetShareCallback),
             STATIC_ON_INSTANCE(ClearShareCallback), STATIC_ON_INSTANCE(Share))

}  // namespace Mordane

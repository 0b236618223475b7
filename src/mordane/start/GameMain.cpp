#include "mordane/foundation/GameMain.h"

#include "mordane/audio/SoundManager.h"
#include "mordane/characters/CharacterManager.h"
#include "mordane/characters/RoleAnimationTransition.h"
#include "mordane/engine/Application.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/files/BundleStore.h"
#include "mordane/engine/render/Screen.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/engine/ui/Canvas.h"
#include "mordane/foundation/GameDevice.h"
#include "mordane/foundation/GameStateManager.h"
#include "mordane/presentation/TimelineManager.h"
#include "mordane/presentation/cameras/CameraManager.h"
#include "mordane/presentation/scene/SceneManager.h"
#include "mordane/resources/BuildRules.h"
#include "mordane/resources/CurveManager.h"
#include "mordane/resources/LoadManager.h"
#include "mordane/resources/PathHelper.h"
#include "mordane/resources/ResourceManager.h"
#include "mordane/services/network/NetworkManager.h"
#include "mordane/start/LuaBinder.h"
#include "mordane/start/MordaneLuaClient.h"
#include "mordane/ui/texts/MultilanguageManager.h"

namespace Mordane {

bool StartOrQuit(FunctionRef<void()> step) {
  try {
    step();
    return true;
  } catch (const std::exception& error) {
    LogError(error.what());
    Application::Quit(1);
    return false;
  }
}

void GameMain::Awake() {
  ApplicationSwitches& switches = Application::switches;
  switches.analytics = switches.deviceStatistics = switches.analyticsAtLaunch = switches.performanceReporting = false;
  switches.rotatesAutomatically = switches.landscapeLeft = switches.landscapeRight = true;
  switches.portrait = switches.portraitUpsideDown = false;

  if (instance) return GetSceneObject().Destroy();
  GetSceneObject().KeepAcrossScenes();
  instance = this;
}

void GameMain::OnDestroy() {
  if (instance.Raw() == this) instance = nullptr;
}

void GameMain::Start() {
  StartOrQuit([&] {
    if (IsDevelopmentMode) {
      InitializeGame();
      return EnterGame();
    }
    gameStartCanvas = SceneObject::Find("GameStartCanvas");
    if (!gameStartCanvas) throw std::runtime_error("the start scene has no \"GameStartCanvas\"");
    gameStartCanvas->KeepAcrossScenes();
    StartRoutine(Splash());
  });
}

void GameMain::Update() {
  CharacterManager::Update();
  TimelineManager::Update();
}

void GameMain::LateUpdate() { ResourceManager::Update(); }

void GameMain::InitializeGame() {
  const auto bundle = Bundle::Open(PathHelper::FindFile(BuildRuleManager::ConfigBundle));
  const auto rules = bundle->Load<BuildRuleAsset>(BuildRuleManager::ConfigPath);
  if (!rules) throw BuildRuleException("the bundle of the build rules lacks their asset");
  BuildRuleManager::Initialize(*rules);
  bundle->Close(true);

  GetSceneObject().AddComponent<GameStateManager>();
  GetSceneObject().AddComponent<Corvane::LoadManager>();
  GetSceneObject().AddComponent<SceneManager>();
  ResourceManager::Initialize();
  SoundManager::GetInstance().Initialized();
}

// Screens of 16:9 and wider keep the designed height, those of 4:3 and narrower the width.
static void ScaleCanvas() {
  const SceneObject* canvas = SceneObject::Find("Canvas");
  CanvasScaler* scaler = canvas ? canvas->GetComponent<CanvasScaler>() : nullptr;
  if (!scaler) return;
  const float aspect = Screen::GetSize().x / Screen::GetSize().y;
  scaler->matchWidthOrHeight = aspect >= 1.7777778f ? 1 : std::max(0.0f, (aspect - 1.3333334f) / 0.44444442f);
}

void GameMain::EnterGame() {
  GameDevice::Initialize();
  ScaleCanvas();
  GetSceneObject().AddComponent<CameraManager>();
  CurveManager::Initialize();
  MultilanguageManager::Initialize();
  NetworkManager::Initialize();
  RoleAnimationTransition::Initialize();
  // The scripts start in this component's first frame, when the components above are ready.
  GetSceneObject().AddComponent<MordaneLuaClient>();
}

void GameMain::BindCsToLua() {
  if (ScriptState* scripts = ScriptState::Current()) LuaBinder::BindSecond(*scripts);
}

namespace {
struct TimeScaleHolder {
  int priority = 0;  // of the last SetTimeScale; -1 after a revert
};
}  // namespace

void GameMain::SetTimeScale(int priority, float timeScale) {
  int& highest = Corvane::KeptState<TimeScaleHolder>().priority;
  if (priority < highest) return;
  highest = priority;
  Time::scale = std::min(std::max(0.0f, timeScale), 100.0f);
}

void GameMain::RevertTimeScale(int priority) {
  int& highest = Corvane::KeptState<TimeScaleHolder>().priority;
  if (priority < highest) return;
  highest = -1;
  Time::scale = 1;
}

void GameMain::OpenPhysics() {
  physicsDuration = 1.5f;
  if (!Application::simulatesPhysics) StartRoutine(SimulatePhysics());
}

Routine GameMain::SimulatePhysics() {
  struct PhysicsSwitch {  // closes, however the routine ends
    PhysicsSwitch() { Application::simulatesPhysics = true; }
    ~PhysicsSwitch() { Application::simulatesPhysics = false; }
  } const running;
  while (physicsDuration >= 0) {
    physicsDuration -= Time::delta;
    co_await NextFrame();
  }
}

void GameMain::QuitGame(std::optional<int> exitCode) { Application::Quit(exitCode.value_or(0)); }

SCRIPT_CLASS(GameMain, READ_ONLY(Instance), READ_ONLY(GameStartCanvas), FIELD(IsDevelopmentMode), FIELD(LocalVersion),
             FIELD(RemoteVersion), OPERATION(InitializeSDK), OPERATION(GetCurVersion), OPERATION(CloseLoginBackground),
             OPERATION(SDKLogin_Default), OPERATION(SDKLogin_Visitor), OPERATION(SDKLogin_Zund),
             OPERATION(SDKLogin_Google), OPERATION(SDKLogin_Apple), OPERATION(BindCsToLua),
             STATIC_ON_INSTANCE(BindCsToLua), OPERATION(SetTimeScale), OPERATION(RevertTimeScale), OPERATION(QuitGame))

}  // namespace Mordane

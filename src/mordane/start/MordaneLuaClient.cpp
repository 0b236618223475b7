#include "mordane/start/MordaneLuaClient.h"

#include "mordane/engine/Application.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/script/Script.h"
#include "mordane/foundation/GameMain.h"
#include "mordane/resources/ResourceManager.h"
#include "mordane/start/LuaBinder.h"
#include "mordane/start/MordaneLuaFileUtils.h"

namespace Mordane {

void MordaneLuaClient::Awake() {
  lowMemoryHandler = Application::AddLowMemoryHandler([this] { OnLowMemory(); });
  quitHandler = Application::onQuit.Add([this] { TellEnd(); });
}

void MordaneLuaClient::Start() {
  StartOrQuit([&] {
    state = New<ScriptState>([files = MordaneLuaFileUtils()](std::string_view name) { return files.ReadFile(name); });
    LuaBinder::BindFirst(*state);
    state->RunFile("main.lua");
    const ScriptValue main = state->Global("main");
    if (!main) throw ScriptError("main.lua defines no function \"main\"");
    main.Call();
  });
}

void MordaneLuaClient::Update() {
  if (state) state->ReleaseDropped();
}

void MordaneLuaClient::OnLowMemory() {
  if (!state) return;
  Guard("OnLowMemory", [] { CallScript("OnLowMemory"); });
  state->CollectGarbage();
  ResourceManager::ClearUnusedCache();
}

void MordaneLuaClient::TellEnd() {
  if (!quitHandler) return;
  Application::onQuit.Remove(std::exchange(quitHandler, 0));
  Guard("OnApplicationQuit", [] { CallScript("OnApplicationQuit"); });
}

void MordaneLuaClient::OnDestroy() {
  Application::RemoveLowMemoryHandler(lowMemoryHandler);
  TellEnd();
  state = nullptr;
}

}  // namespace Mordane

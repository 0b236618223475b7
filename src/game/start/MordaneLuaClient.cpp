#include "start/MordaneLuaClient.h"

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/script/Script.h"
#include "foundation/GameMain.h"
#include "resources/ResourceManager.h"
#include "start/LuaBinder.h"
#include "start/MordaneLuaFileUtils.h"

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

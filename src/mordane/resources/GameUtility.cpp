/*
 * Gives scripts access to engine services: the clipboard, templates kept as loose JSON files, the
 * text of bundled assets, and tweens. Each function that starts a tween gives it an end callback
 * that holds copies of the script values, so they outlive the call that started it. Rotate stands
 * apart as a component that turns its object frame by frame.
 */
#include "mordane/resources/GameUtility.h"

#include <filesystem>

#include "mordane/engine/Application.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/files/File.h"
#include "mordane/engine/objects/Tween.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/resources/PathHelper.h"

namespace Mordane {

void GameUtility::CopyToClipboard(const std::string& text) { Application::clipboard = text; }

Ref<Template> GameUtility::LoadTemplateAtResources(const std::string& path) {
  const auto file = PathHelper::FindInside(Application::resourcesFolder, path + ".json");
  return file && std::filesystem::exists(*file) ? Template::Parse(ReadFile(*file), *file) : nullptr;
}

std::string TextAssetUtility::GetLuaBytes(const TextAsset& asset) { return asset.bytes; }

void TweenUtility::MoveLocal(SceneObject& object, float x, float y, float z, float seconds, const ScriptValue& table,
                             const std::optional<std::string>& function) {
  Tween::MoveLocal(object, {x, y, z}, seconds, [table, function] {
    if (table && function && !function->empty()) table.CallMethod(function->c_str());
  });
}

void TweenUtility::Move(SceneObject& object, float x, float y, float z, float seconds, const ScriptValue& function) {
  Tween::Move(object, {x, y, z}, seconds, [function] {
    if (function) function.Call();
  });
}

int TweenUtility::RotateZ(SceneObject& object, float degrees, float seconds, const ScriptValue& table,
                          const ScriptValue& function) {
  return Tween::RotateAround(object, Forward, degrees, seconds, [table, function] {
    if (function) function.Call(table);
  });
}

void TweenUtility::DestoryTween(std::optional<int> tween, SceneObject*) {
  if (!tween) return;
  // Fetched before the cancel, while the tween still exists to be asked. The reference is tested
  // afterwards because the function that the cancel calls may already have destroyed the object.
  const Ref<SceneObject> object = Tween::GetObject(*tween);
  Tween::Cancel(*tween, true);
  if (object) object->Destroy();
}

void Rotate::Start() { angle = GetSceneObject().GetEulerAngles(); }

void Rotate::Update() {
  // The wrap keeps the angle small, so that float precision does not fade over a long run: 359
  // with a delta of 0.02 gives 361, which becomes 1.
  angle.y = std::fmod(angle.y + 100 * Time::delta, 360.0f);
  GetSceneObject().SetEulerAngles(angle);
}

SCRIPT_CLASS(GameUtility, OPERATION(CopyToClipboard), OPERATION(LoadTemplateAtResources),
             // Does nothing: a template is freed when the scripts no longer use it.
             FUNCTION("UnloadTemplateAtResources", [](Template*) {}))

SCRIPT_CLASS(TextAssetUtility, OPERATION(GetLuaBytes))

SCRIPT_CLASS(TweenUtility, OPERATION(MoveLocal), OPERATION(Move), OPERATION(RotateZ), OPERATION(DestoryTween))

}  // namespace Mordane

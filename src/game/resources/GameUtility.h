#pragma once
#include "Mordane.h"
#include "engine/files/BundleStore.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/Template.h"

namespace Mordane {

// Odds and ends for the scripts.
struct GameUtility {
  static void CopyToClipboard(const std::string& text);
  // A template that ships with the program instead of in a bundle: "prefabs/hotfix". None when there is no such file.
  static Ref<Template> LoadTemplateAtResources(const std::string& path);
};
DESCRIBE_CLASS(GameUtility)

struct TextAssetUtility {
  static std::string GetLuaBytes(const TextAsset& asset);  // the file as it is
};
DESCRIBE_CLASS(TextAssetUtility)

// Moves and turns objects over scaled time for the scripts, and tells them when it is done. An object that dies ends
// its tweens silently.
struct TweenUtility {
  // Calls `function` of the table at the end; an empty name, or none, calls nothing.
  static void MoveLocal(SceneObject& object, float x, float y, float z, float seconds, const ScriptValue& table,
                        const std::optional<std::string>& function);
  static void Move(SceneObject& object, float x, float y, float z, float seconds, const ScriptValue& function);
  // Turns by `degrees` about the object's z axis; the result is for DestoryTween.
  static int RotateZ(SceneObject& object, float degrees, float seconds, const ScriptValue& table,
                     const ScriptValue& function);
  // Ends the tween at once, tells the scripts that it is done and destroys the object that it turned. The second
  // argument is not used.
  static void DestoryTween(std::optional<int> tween, SceneObject* object);
};
DESCRIBE_CLASS(TweenUtility)

// Spins its object about the vertical axis, 100 degrees a second of scaled time.
class Rotate : public Component {
 public:
  void Start() override;
  void Update() override;

  Vector3 angle;  // its Euler angles
};
DESCRIBE(Rotate, angle)

}  // namespace Mordane

#pragma once
#include "mordane/engine/files/BundleStore.h"
#include "mordane/engine/objects/SceneObject.h"
#include "mordane/engine/objects/Template.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Small helpers for the scripts.
struct GameUtility {
  static void CopyToClipboard(const std::string& text);
  // Returns a template that ships with the program but in no bundle: "prefabs/hotfix". Null if there is no such file.
  static Ref<Template> LoadTemplateAtResources(const std::string& path);
};
DESCRIBE_CLASS(GameUtility)

// Reads text files of the bundles.
struct TextAssetUtility {
  static std::string GetLuaBytes(const TextAsset& asset);  // the text of the file
};
DESCRIBE_CLASS(TextAssetUtility)

// Moves and turns objects over scaled time, and calls the scripts when it is done. If the object is destroyed, its
// tweens end without a call.
struct TweenUtility {
  // Calls the table's function of this name at the end; nothing if the name is empty or missing.
  static void MoveLocal(SceneObject& object, float x, float y, float z, float seconds, const ScriptValue& table,
                        const std::optional<std::string>& function);
  static void Move(SceneObject& object, float x, float y, float z, float seconds, const ScriptValue& function);
  // Turns by `degrees` about the object's z axis. Returns the id for DestoryTween.
  static int RotateZ(SceneObject& object, float degrees, float seconds, const ScriptValue& table,
                     const ScriptValue& function);
  // Ends the tween at once, calls its function and destroys its object. The second argument is not used.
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

#pragma once
#include "Mordane.h"
#include "engine/Picture.h"
#include "engine/SceneObject.h"

namespace Mordane {

// What a level scene knows of its ground. Each level scene brings one; the newest counts.
class SceneEnvironment final : public Component {
 public:
  static SceneEnvironment* GetInstance();  // the live one, or none

  Vector3 SceneOrigin;      // corner of the height map; x and z count
  float TileSize = 0;       // length of one of its pixels
  int HeightMapSize = 256;  // pixels on a side
  float MaxHeight = 50;     // height of full red
  Ref<Texture> HeightMap;

  // The position on the ground; unchanged beyond the map and without an environment.
  static Vector3 GetSceneHeight(const Vector3& position);

  void Awake() override;
  void Start() override;
  void OnDestroy() override;

 private:
  float heightMapWidth = 0;  // until it starts, no position lies over the map
};
DESCRIBE_CLASS(SceneEnvironment)

}  // namespace Mordane

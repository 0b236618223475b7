#include "presentation/SceneEnvironment.h"

#include "engine/ScriptClass.h"

namespace Mordane {

static Ref<SceneEnvironment> instance;

SceneEnvironment* SceneEnvironment::GetInstance() { return instance.Get(); }

void SceneEnvironment::Awake() { instance = this; }
void SceneEnvironment::Start() { heightMapWidth = TileSize * static_cast<float>(HeightMapSize); }
void SceneEnvironment::OnDestroy() {
  if (instance.Raw() == this) instance = nullptr;
}

Vector3 SceneEnvironment::GetSceneHeight(const Vector3& position) {
  const SceneEnvironment* scene = instance.Get();
  if (!scene || !scene->HeightMap || scene->heightMapWidth <= 0) return position;
  const float u = (position.x - scene->SceneOrigin.x) / scene->heightMapWidth;
  const float v = (position.z - scene->SceneOrigin.z) / scene->heightMapWidth;
  if (!(u >= 0 && u <= 1 && v >= 0 && v <= 1)) return position;
  return {position.x, SampleTexture(*scene->HeightMap, u, v).r * scene->MaxHeight, position.z};
}

SCRIPT_CLASS(SceneEnvironment, READ_ONLY(Instance), FIELD(SceneOrigin), FIELD(TileSize), FIELD(HeightMapSize),
             FIELD(MaxHeight), FIELD(HeightMap), OPERATION(GetSceneHeight))

}  // namespace Mordane

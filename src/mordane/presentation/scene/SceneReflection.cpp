/*
 * Draws the scene as seen in a flat mirror into a texture and hands that to all shaders. One
 * switch for the whole game decides whether mirrors may run: Switch stores it and enables or
 * disables the existing mirrors, and OnEnable checks it for those that come later. OnEnable gets
 * the texture and a camera, Update renders with them in each frame, and OnDisable gives both back.
 */
#include "mordane/presentation/scene/SceneReflection.h"

#include "mordane/engine/render/RenderPipeline.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/presentation/cameras/CameraManager.h"

namespace Mordane {

namespace {

struct ReflectionSwitch {
  bool reflectionEnabled = false;
};

void SetKeyword(bool isOn) { RenderPipeline::Get().globals.SetKeyword("_PLANAR_REFLECTION", isOn); }

}  // namespace

void SceneReflection::Switch(bool isOn) {
  // Stored before the mirrors are enabled, because OnEnable reads it and would switch each of them
  // off again.
  Corvane::KeptState<ReflectionSwitch>().reflectionEnabled = isOn;
  for (const Ref<SceneObject>& root : SceneObject::Roots())  // also those of hidden levels
    for (SceneReflection* mirror : root->GetComponentsInChildren<SceneReflection>(true)) mirror->SetEnabled(isOn);
}

void SceneReflection::OnEnable() {
  if (!Corvane::KeptState<ReflectionSwitch>().reflectionEnabled) return SetEnabled(false);
  reflectionMap = RenderTexture::GetTemporary(ReflectionMapSize, ReflectionMapSize, 24);
  reflectionCamera = GetSceneObject().GetComponentInChildren<Camera>();
  if (!reflectionCamera) {
    constexpr const char* name = "ReflectionCamera";
    // A mirror that is enabled again puts its camera on the child from last time instead of adding
    // another.
    SceneObject* const earlier = GetSceneObject().FindChild(name);
    reflectionCamera = &(earlier ? *earlier : SceneObject::Create(name, &GetSceneObject())).AddComponent<Camera>();
  }
  reflectionCamera->SetEnabled(false);  // it draws only when Update tells it to
  SetKeyword(true);
}

void SceneReflection::OnDisable() {
  // The mirror of a newer scene may be active already.
  if (const SceneReflection* live = GetInstance(); !live || live == this || !live->reflectionMap) SetKeyword(false);
  if (reflectionCamera) reflectionCamera->Destroy();
  RenderTexture::ReleaseTemporary(reflectionMap.Get());
  reflectionCamera = nullptr;
  // An empty map also tells the OnDisable of another mirror that this one is not drawing.
  reflectionMap = nullptr;
}

void SceneReflection::Update() {
  if (!CameraManager::FindMainCamera() || !reflectionCamera) return;
  const Camera& main = *CameraManager::FindMainCamera();
  Camera& mirrored = *reflectionCamera;
  mirrored.fieldOfView = main.fieldOfView;
  mirrored.SetAspect(main.GetAspect());
  mirrored.backgroundColor = main.backgroundColor;
  mirrored.nearClipPlane = main.nearClipPlane;
  mirrored.farClipPlane = main.farClipPlane;
  mirrored.clearFlags = main.clearFlags;
  mirrored.targetTexture = reflectionMap;
  mirrored.cullingMask = ReflectionLayerMask;

  const Vector3 point = GetSceneObject().GetPosition(), normal = GetSceneObject().GetUp();
  // Points are first mirrored at the plane and then seen by the main camera. For a mirror at
  // height 2 that faces up, the plane below is (0, 1, 0, -2): height 5 gives 3, in front, and
  // height 1 gives -1, behind.
  const Matrix4 view = main.GetWorldToCameraMatrix() * Matrix4::Reflection(point, normal);
  mirrored.SetWorldToCameraMatrix(view);
  // What lies behind the mirror is cut off.
  const Vector4 plane = view.Inverted().Transposed() * Extended(normal, -Dot(normal, point));
  mirrored.SetProjectionMatrix(mirrored.GetLensProjection().WithNearPlane(plane));

  RenderPipeline& pipeline = RenderPipeline::Get();
  // Mirroring turns the winding of each triangle around, so without this the front faces would be
  // culled. The old value is put back because the other cameras share the pipeline.
  const bool invertedBefore = std::exchange(pipeline.invertsCulling, true);
  mirrored.Render();
  pipeline.invertsCulling = invertedBefore;
  pipeline.globals.textures["_ReflectionMap"] = reflectionMap;
}

SCRIPT_CLASS(SceneReflection, READ_ONLY(Instance), FIELD(ReflectionMapSize), FIELD(ReflectionLayerMask),
             OPERATION(OpenReflection), OPERATION(CloseReflection))

}  // namespace Mordane

/*
 * Draws the outline material of the scene over each picture that is not an overlay.
 * AddRenderPasses hands the live environment to Setup, which must come first: it stores the
 * material that Execute later draws with. The width is kept outside the pass, so the static setter
 * needs no pass, and Setup hands a change on to the material.
 */
#include "mordane/presentation/scene/OpaqueOutline.h"

#include "mordane/foundation/Singleton.h"
#include "mordane/presentation/scene/SceneEnvironment.h"

namespace Mordane {

namespace {

struct OutlineWidth {
  float value = 0.5f;
  bool isDirty = false;
};

// The directions from the camera to the corners of its picture: lower left, lower right, upper left, upper right.
Matrix4 GetFrustumDirections(const Camera& camera) {
  const SceneObject& object = camera.GetSceneObject();
  // The directions are not normalized but end one unit ahead of the camera. With a field of view
  // of 90 degrees and an aspect of 2, height is 1 and right has length 2.
  const float height = std::tan(camera.fieldOfView / 2 * DegreesToRadians);
  const Vector3 forward = object.GetForward(), up = object.GetUp() * height,
                right = object.GetRight() * (camera.GetAspect() * height);
  return {Extended(forward - up - right, 0), Extended(forward - up + right, 0), Extended(forward + up - right, 0),
          Extended(forward + up + right, 0)};
}

}  // namespace

void OpaqueOutlinePass::SetOutlineWidth(float width) { Corvane::KeptState<OutlineWidth>() = {width, true}; }

void OpaqueOutlinePass::Setup(const SceneEnvironment& environment) {
  OutlineWidth& width = Corvane::KeptState<OutlineWidth>();
  // A new material has not received the width yet, so it counts as changed.
  if (m_OutlineMaterial != environment.Outline) {
    m_OutlineMaterial = environment.Outline;
    m_EnableFog = environment.fogData.relFogEnabled;
    width.isDirty = true;
  }
  if (std::exchange(width.isDirty, false)) m_OutlineMaterial->floats["_OutlineThickness"] = width.value;
}

void OpaqueOutlinePass::Execute(RenderContext& context) {
  if (m_EnableFog) m_OutlineMaterial->matrices["_FrustumDirections"] = GetFrustumDirections(context.camera);
  context.DrawFullScreen(RenderOpaqueOutlineTag, *m_OutlineMaterial);
}

void OpaqueOutlineFeature::AddRenderPasses(RenderContext& context) {
  const SceneEnvironment* const environment = SceneEnvironment::GetInstance();
  if (context.isOverlay || !environment || !environment->Outline) return;
  m_OutlinePass->Setup(*environment);
  context.Enqueue(*m_OutlinePass);
}

}  // namespace Mordane

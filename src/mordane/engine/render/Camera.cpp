/*
 * Manages temporary render textures and the list of enabled cameras, and converts points between
 * the world, the camera's view and the picture. The conversions build on each other: screen points
 * are viewport points times the pixel size, and these come from the view matrix followed by the
 * projection. A view or an aspect that was set by hand replaces the computed one, so everything
 * derived from it follows. Depth is measured in front of the camera, along its line of sight.
 */
#include "mordane/engine/render/Camera.h"

#include "mordane/engine/render/RenderPipeline.h"
#include "mordane/engine/render/Screen.h"
#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Engine {

Ref<RenderTexture> RenderTexture::GetTemporary(int width, int height, int depthBits) {
  constexpr int longestSide = 16384;
  // Checked before the product below is formed. The largest texture has 16384 x 16384 = 268435456
  // pixels, which still fits an int.
  if (std::min(width, height) < 1 || std::max(width, height) > longestSide)
    throw std::invalid_argument(fmt::format("there is no render texture of {} x {} pixels", width, height));
  const Ref<RenderTexture> texture = New<RenderTexture>();
  texture->width = width;
  texture->height = height;
  texture->depthBits = depthBits;
  texture->pixels.resize(static_cast<size_t>(width * height) * 4);
  ++temporaryCount;
  return texture;
}

void RenderTexture::ReleaseTemporary(RenderTexture* texture) {
  // A second release does nothing, so each texture is counted down only once.
  if (!texture || texture->IsDestroyed()) return;
  texture->MarkDestroyed();
  static_cast<Texture&>(*texture) = {};  // frees the pixels: scripts may refer to the texture for long
  --temporaryCount;
}

static std::vector<Camera*>& Enabled() {
  static auto& cameras = *new std::vector<Camera*>;  // never freed: cameras may outlive other statics
  return cameras;
}

void Camera::OnEnable() {
  RenderPipeline::Get();  // starts drawing frames with the first camera
  Enabled().push_back(this);
}
void Camera::OnDisable() { std::erase(Enabled(), this); }

// Sorts by insertion: each camera goes before the first one with a greater depth. Cameras of equal
// depth stay in the order of enabling, so depths 0, 1, 0 give the first, the third and then the
// second.
std::vector<Ref<Camera>> Camera::GetAll() {
  std::vector<Ref<Camera>> all;
  for (Camera* camera : Enabled())
    if (camera->IsActiveAndEnabled())
      all.insert(std::ranges::find_if(all, [&](const auto& one) { return one->depth > camera->depth; }), camera);
  return all;
}

// If several cameras are marked as main, the one enabled first wins.
Camera* Camera::GetMain() {
  for (Camera* camera : Enabled())
    if (camera->isMain && camera->IsActiveAndEnabled()) return camera;
  return nullptr;
}

void Camera::Render() { RenderPipeline::Get().Render(*this, false, true); }

Vector2 Camera::GetPixelSize() const {
  if (!targetTexture) return Screen::GetSize();
  return {static_cast<float>(targetTexture->width), static_cast<float>(targetTexture->height)};
}

float Camera::GetAspect() const {
  const Vector2 size = GetPixelSize();
  return aspect.value_or(size.x / size.y);
}

Matrix4 Camera::GetWorldToCameraMatrix() const {
  if (view) return *view;
  const SceneObject& object = GetSceneObject();
  const Vector3 position = object.GetPosition();
  // Each row measures a point along one axis, starting at the camera. Forward is negated, so what
  // lies ahead has a negative z: for a camera at z = -10 that looks along +z, the world's origin
  // is at -10.
  const auto row = [&](const Vector3& axis) { return Extended(axis, -Dot(axis, position)); };
  return {row(object.GetRight()), row(object.GetUp()), row(-object.GetForward())};
}

Matrix4 Camera::GetLensProjection() const {
  return orthographic ? Matrix4::Orthographic(orthographicSize, GetAspect(), nearClipPlane, farClipPlane)
                      : Matrix4::Perspective(fieldOfView, GetAspect(), nearClipPlane, farClipPlane);
}

Vector3 Camera::WorldToViewportPoint(const Vector3& point) const {
  const Vector3 seen = GetWorldToCameraMatrix().MultiplyPoint(point);
  const Vector4 clip = GetProjectionMatrix() * Extended(seen, 1);
  if (clip.w == 0) return {};  // in the plane of the lens: it has no place in the picture
  // Moves the range from -1 to 1 to the range from 0 to 1, so -0.5 becomes 0.25. A negative z
  // means that the point is behind the camera, where x and y alone would mislead.
  return {(clip.x / clip.w + 1) / 2, (clip.y / clip.w + 1) / 2, -seen.z};
}

Vector3 Camera::ViewportToWorldPoint(const Vector3& point) const {
  const Matrix4 lens = GetProjectionMatrix();
  // The point straight ahead at this depth gives w and the shift of the lens, which hold for all
  // points of that depth as long as x and y don't enter into w. What remains is one linear
  // equation for each of x and y. With w = 10, no shift and a row0.x of 1, a viewport x of 0.75
  // gives 0.5 * 10 = 5 to the right.
  const Vector4 middle = lens * Vector4{0, 0, -point.z, 1};
  const Vector3 seen{((2 * point.x - 1) * middle.w - middle.x) / lens.row0.x,
                     ((2 * point.y - 1) * middle.w - middle.y) / lens.row1.y, -point.z};
  return GetWorldToCameraMatrix().Inverted().MultiplyPoint(seen);
}

Vector3 Camera::WorldToScreenPoint(const Vector3& point) const {
  const Vector3 inViewport = WorldToViewportPoint(point);
  const Vector2 size = GetPixelSize();
  return {inViewport.x * size.x, inViewport.y * size.y, inViewport.z};
}

Vector3 Camera::ScreenToWorldPoint(const Vector3& point) const {
  const Vector2 size = GetPixelSize();
  return ViewportToWorldPoint({point.x / size.x, point.y / size.y, point.z});
}

Ray Camera::ScreenPointToRay(const Vector3& point) const {
  // The ray starts on the near plane, not at the camera. Taking its direction from two points
  // makes it right for orthographic lenses too, where the rays are parallel.
  const Vector3 origin = ScreenToWorldPoint({point.x, point.y, nearClipPlane});
  return {origin, Normalized(ScreenToWorldPoint({point.x, point.y, farClipPlane}) - origin)};
}

void Camera::AddOverlay(Camera& overlay) {
  std::erase(cameraStack, nullptr);
  // An overlay that is already in the stack keeps its place.
  if (std::ranges::count(cameraStack, &overlay, &Ref<Camera>::Get) == 0) cameraStack.push_back(&overlay);
}
void Camera::RemoveOverlay(Camera& overlay) { std::erase(cameraStack, &overlay); }

SCRIPT_CLASS(RenderTexture, OPERATION(ReleaseTemporary),
             FUNCTION("GetTemporary", [](int width, int height, std::optional<int> depthBits) {
               return RenderTexture::GetTemporary(width, height, depthBits.value_or(0));
             }))

SCRIPT_CLASS(Camera, FIELD(fieldOfView), FIELD(orthographic), FIELD(orthographicSize), FIELD(nearClipPlane),
             FIELD(farClipPlane), FIELD(clearFlags), FIELD(backgroundColor), FIELD(cullingMask), FIELD(depth),
             FIELD(isMain), FIELD(targetTexture), FIELD(renderType), FIELD(cameraStack), READ_ONLY_AS(main, GetMain),
             PROPERTY_AS(aspect, GetAspect, SetAspect),
             PROPERTY_AS(worldToCameraMatrix, GetWorldToCameraMatrix, SetWorldToCameraMatrix),
             PROPERTY_AS(projectionMatrix, GetProjectionMatrix, SetProjectionMatrix), OPERATION(Render),
             OPERATION(WorldToViewportPoint), OPERATION(ViewportToWorldPoint), OPERATION(WorldToScreenPoint),
             OPERATION(ScreenToWorldPoint), OPERATION(ScreenPointToRay))

}  // namespace Mordane::Engine

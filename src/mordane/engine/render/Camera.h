#pragma once
#include "mordane/engine/math/Matrix.h"
#include "mordane/engine/objects/SceneObject.h"
#include "mordane/engine/render/Picture.h"

namespace Mordane::Engine {

// A texture that cameras draw into.
struct RenderTexture : Texture {
  // Lends a new texture, all transparent black, until ReleaseTemporary. Throws unless both sides are 1 to 16384 pixels.
  static Ref<RenderTexture> GetTemporary(int width, int height, int depthBits = 0);
  // Gives a lent texture back, which destroys it. Does nothing for null.
  static void ReleaseTemporary(RenderTexture* texture);
  static inline int temporaryCount = 0;  // textures not given back yet

  int depthBits = 0;
};
DESCRIBE_CLASS(RenderTexture)

// What a camera does with the old picture before it draws.
DESCRIBE_ENUM(CameraClearFlags, int32_t, Skybox = 1, SolidColor = 2, Depth = 3, Nothing = 4)
// A base camera draws by itself in each frame; an overlay only on top of a base camera that has it in its stack.
DESCRIBE_ENUM(CameraRenderType, int32_t, Base = 0, Overlay = 1)

// Looks along the forward direction of its object, and draws all renderers on the layers of its mask, even out of view.
// Viewport points go from (0, 0) at the lower left to (1, 1), screen points are in pixels. In both, z is the distance
// in front of the camera.
class Camera : public Component {
 public:
  static Camera* GetMain();                  // the first enabled one with `isMain`, or null
  static std::vector<Ref<Camera>> GetAll();  // the enabled ones, lowest depth first

  // Draws at once, even if the camera is disabled. If it clears its target texture, that gets the background color.
  void Render();

  Vector3 WorldToViewportPoint(const Vector3& point) const;
  Vector3 ViewportToWorldPoint(const Vector3& point) const;
  Vector3 WorldToScreenPoint(const Vector3& point) const;
  Vector3 ScreenToWorldPoint(const Vector3& point) const;
  Ray ScreenPointToRay(const Vector3& point) const;  // starts at the near plane

  Vector2 GetPixelSize() const;  // of its target, or of the screen
  // Width divided by height. Follows the size of the picture until it is set.
  float GetAspect() const;
  void SetAspect(float widthByHeight) { aspect = widthByHeight; }
  // Leads into view space, which looks along -z. Follows the object until it is set.
  Matrix4 GetWorldToCameraMatrix() const;
  void SetWorldToCameraMatrix(const Matrix4& matrix) { view = matrix; }
  // Follows the lens until it is set.
  Matrix4 GetProjectionMatrix() const { return projection ? *projection : GetLensProjection(); }
  void SetProjectionMatrix(const Matrix4& matrix) { projection = matrix; }
  Matrix4 GetLensProjection() const;  // even if another projection was set

  void AddOverlay(Camera& overlay);  // at the end of the stack, unless it is there already
  void RemoveOverlay(Camera& overlay);

  void OnEnable() override;
  void OnDisable() override;

  float fieldOfView = 60;  // vertical, in degrees
  bool orthographic = false;
  float orthographicSize = 5;  // half of the visible height
  float nearClipPlane = 0.3f, farClipPlane = 1000;
  CameraClearFlags clearFlags = CameraClearFlags::Skybox;
  Color backgroundColor;
  int cullingMask = -1;              // the layers that it draws, see Layers; -1 for all
  float depth = 0;                   // cameras with a higher one draw later
  bool isMain = false;               // see Camera::main
  Ref<RenderTexture> targetTexture;  // null means the screen
  CameraRenderType renderType = CameraRenderType::Base;
  std::vector<Ref<Camera>> cameraStack;  // the overlay cameras that draw on top of this one, in order

 private:
  std::optional<float> aspect;
  std::optional<Matrix4> view, projection;
};
DESCRIBE_CLASS(Camera)

// What the render pipeline does to the picture of the camera on this object.
class CameraRenderData final : public Component {
 public:
  int antialiasing = 0, antialiasingQuality = 0;  // only stored
  bool renderPostProcessing = false;
};
DESCRIBE(CameraRenderData, antialiasing, antialiasingQuality, renderPostProcessing)

}  // namespace Mordane::Engine

#pragma once
#include "mordane/engine/render/Capture.h"
#include "mordane/foundation/Modules.h"

// Pictures of what cameras see. Each is taken at the end of the frame and passed to the callback. If that fails, an
// error is logged and the callback gets null.
namespace Mordane {

using CaptureCallback = std::function<void(Texture*)>;

// Takes pictures of what cameras see, at the end of the frame, and passes them to the callback. If that fails, an error
// is logged and the callback gets null.
struct ScreenShot {
  // Creates the shared texture, unless it already exists in this size.
  static void SetDefaultTextureSize(int width, int height);
  // Renders the main camera into the shared texture, which the next such call overwrites. `blur` makes it blurred.
  static void GetSceneScreenShot(bool blur, CaptureCallback callback);
  // Copies the lower left part of the main camera's picture, unscaled, into a new texture.
  static void GetSceneScreenShot(int textureWidth, int textureHeight, CaptureCallback callback);
  // Copies the lower left part of what several cameras see, which draw over each other in this order, into a new
  // texture.
  static void GetScreenShot(std::vector<Ref<Camera>> cameras, int textureWidth, int textureHeight,
                            CaptureCallback callback);

  // Only stored, for the scripts. The blur uses the third of GameConfig's UISpecialMaterials.
  static Material* GetBlurMaterial();
  static void SetBlurMaterial(Material* material);
  static TextureFormat GetTextureFormat();  // of the textures that are made from now on
  static void SetTextureFormat(TextureFormat format);
};
DESCRIBE_CLASS(ScreenShot)

// Takes pictures with a camera that is otherwise switched off.
class ScreenShot_UICamera : public Component {
 public:
  // Takes a picture at the end of the frame. Always uses the same texture, which keeps the size of the first picture.
  void GetSceneScreenShot(CaptureCallback callback);

  void Start() override;
  void OnDestroy() override;

  Ref<Camera> UICamera;
  Vector2 TextureSize;  // in pixels

 private:
  Ref<Texture> Take();

  Ref<CapturedTexture> texture;
};
DESCRIBE_CLASS(ScreenShot_UICamera)

}  // namespace Mordane

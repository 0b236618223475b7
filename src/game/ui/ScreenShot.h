#pragma once
#include "Mordane.h"
#include "engine/ui/Capture.h"

// Pictures of what cameras see. Each is taken at the end of the frame, and then handed to its callback; that gets none,
// and an error is logged, when the picture can't be taken.
namespace Mordane {

using CaptureCallback = std::function<void(Texture*)>;

struct ScreenShot {
  // Makes the shared texture anew, unless it has this size already.
  static void SetDefaultTextureSize(int width, int height);
  // The main camera into the shared texture, which the next such capture overwrites.
  static void GetSceneScreenShot(bool blur, CaptureCallback callback);
  // The lower left part of the main camera's picture, not scaled, in a new texture.
  static void GetSceneScreenShot(int textureWidth, int textureHeight, CaptureCallback callback);
  // The same for several cameras, which draw over each other in this order.
  static void GetScreenShot(std::vector<Ref<Camera>> cameras, int textureWidth, int textureHeight,
                            CaptureCallback callback);

  // Kept for the scripts: the blur goes through the third of GameConfig's UISpecialMaterials.
  static Material* GetBlurMaterial();
  static void SetBlurMaterial(Material* material);
  static TextureFormat GetTextureFormat();  // of the textures that are made from now on
  static void SetTextureFormat(TextureFormat format);
};
DESCRIBE_CLASS(ScreenShot)

// Pictures of a camera that draws for nothing else.
class ScreenShot_UICamera : public Component {
 public:
  // Always into the same texture, which keeps the size of the first capture.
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

#include "mordane/ui/ScreenShot.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/render/Screen.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/foundation/GameConfig.h"
#include "mordane/presentation/cameras/CameraManager.h"

namespace Mordane {

namespace {

constexpr int DepthBits = 24;

struct Shared {
  TextureFormat textureFormat = TextureFormat::RGB24;
  Ref<CapturedTexture> texture;
  Ref<Material> blurMaterial;
};
Shared& Get() { return Corvane::KeptState<Shared>(); }

Routine Capture(std::function<Ref<Texture>()> take, CaptureCallback callback) {
  co_await EndOfFrame();
  Ref<Texture> picture;
  Guard("ScreenShot", [&] { picture = take(); });
  if (callback) callback(picture.Get());
}

Camera& MainCamera() {
  if (Camera* camera = CameraManager::FindMainCamera()) return *camera;
  throw std::runtime_error("there is no main camera");
}

void Blur(Texture& picture) {
  const Ref<Material> material = ElementAt(GameConfig::GetInstance().UISpecialMaterials, 2);
  if (!material) return LogError("ScreenShot: UISpecialMaterials has no third entry, so the picture stays sharp");
  const TemporaryTarget small(std::max(picture.width / 4, 1), std::max(picture.height / 4, 1), 0);
  CopyThrough(picture, *small, *material);
  CopyThrough(*small, picture, *material);
}

Ref<Texture> TakeShared(bool blur) {
  const Ref<CapturedTexture> texture = Get().texture;
  if (!texture) throw std::runtime_error("SetDefaultTextureSize must be called first");
  const TemporaryTarget target(texture->width, texture->height, DepthBits);
  RenderInto(MainCamera(), *target);
  if (blur) Blur(*target);
  texture.Raw()->ReadPixels(*target);
  return texture;
}

Ref<Texture> TakeSized(const std::vector<Ref<Camera>>& cameras, int width, int height) {
  const auto texture = New<CapturedTexture>(width, height, Get().textureFormat);
  const TemporaryTarget target(Screen::GetWidth(), Screen::GetHeight(), DepthBits);
  for (const Ref<Camera>& camera : cameras)
    if (camera) RenderInto(*camera, *target);
  texture->ReadPixels(*target);
  return texture;
}

}  // namespace

void ScreenShot::SetDefaultTextureSize(int width, int height) {
  Ref<CapturedTexture>& texture = Get().texture;
  if (texture && texture->width == width && texture->height == height) return;
  const auto before = std::exchange(texture, New<CapturedTexture>(width, height, Get().textureFormat));
  if (before) before->Destroy();
}

void ScreenShot::GetSceneScreenShot(bool blur, CaptureCallback callback) {
  StartRoutine(Capture([=] { return TakeShared(blur); }, std::move(callback)));
}

void ScreenShot::GetSceneScreenShot(int textureWidth, int textureHeight, CaptureCallback callback) {
  StartRoutine(Capture([=] { return TakeSized({&MainCamera()}, textureWidth, textureHeight); }, std::move(callback)));
}

void ScreenShot::GetScreenShot(std::vector<Ref<Camera>> cameras, int textureWidth, int textureHeight,
                               CaptureCallback callback) {
  StartRoutine(Capture([=] { return TakeSized(cameras, textureWidth, textureHeight); }, std::move(callback)));
}

Material* ScreenShot::GetBlurMaterial() { return Get().blurMaterial.Get(); }
void ScreenShot::SetBlurMaterial(Material* material) { Get().blurMaterial = material; }
TextureFormat ScreenShot::GetTextureFormat() { return Get().textureFormat; }
void ScreenShot::SetTextureFormat(TextureFormat format) { Get().textureFormat = format; }

void ScreenShot_UICamera::Start() {
  if (UICamera) UICamera->SetEnabled(false);
}

void ScreenShot_UICamera::OnDestroy() {
  if (texture) texture->Destroy();
}

void ScreenShot_UICamera::GetSceneScreenShot(CaptureCallback callback) {
  StartRoutine(Capture([this] { return Take(); }, std::move(callback)));
}

Ref<Texture> ScreenShot_UICamera::Take() {
  if (!UICamera) throw std::runtime_error("UICamera is not set");
  const auto pixels = [](float side) { return side > 0 ? static_cast<int>(std::min(side, 1e9f)) : 0; };
  const int width = pixels(TextureSize.x), height = pixels(TextureSize.y);
  const TemporaryTarget target(width, height, 0);
  UICamera->SetEnabled(false);
  RenderInto(*UICamera, *target);
  if (!texture) texture = New<CapturedTexture>(width, height, TextureFormat::RGB24);
  texture->ReadPixels(*target);
  return texture;
}

SCRIPT_CLASS(ScreenShot, OPERATION(SetDefaultTextureSize), OVERLOAD(GetSceneScreenShot, void(bool, CaptureCallback)),
             OVERLOAD(GetSceneScreenShot, void(int, int, CaptureCallback)), OPERATION(GetScreenShot),
             PROPERTY(BlurMaterial), PROPERTY_AS(textureFormat, GetTextureFormat, SetTextureFormat))

SCRIPT_CLASS(ScreenShot_UICamera, FIELD(UICamera), FIELD(TextureSize), OPERATION(GetSceneScreenShot))

}  // namespace Mordane

#include "mordane/ui/Pictures.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/net/Http.h"
#include "mordane/engine/render/Particles.h"
#include "mordane/engine/render/Renderer.h"
#include "mordane/engine/script/ScriptClass.h"

namespace Mordane {

void UIFrameAnimation::Update() {
  if (sprites.empty()) return;
  currentTime += Time::delta;
  if (currentTime < 1 / static_cast<float>(sprites.size())) return;
  currentTime = 0;
  index %= sprites.size();
  if (Image* image = GetSceneObject().GetComponent<Image>()) image->sprite = sprites[index];
  ++index;
}

void UIWWWTexture::LoadTexture(const std::string& url) {
  if (!download.IsRunning()) download = StartRoutine(Download(url));
}

Routine UIWWWTexture::Download(std::string url) {
  struct Request {  // cancels the transfer, however the routine ends
    HttpTransfer transfer;
    ~Request() {
      if (!transfer.IsDone()) transfer.Cancel();
    }
  } const request{Http::Send({.url = url, .maxBytes = LongestWebPicture})};
  co_await request.transfer.Done();

  download = {};  // the callback may ask for the next picture
  Ref<Texture> picture;
  try {
    const HttpResponse& response = request.transfer.GetResponse();
    if (!response.Succeeded()) throw std::runtime_error(response.Failure());
    picture = DecodeWebPicture(response.body);
  } catch (const std::exception& error) {
    LogWarning(Label() + ": " + error.what());
    co_return;
  }
  if (RawImage* icon = GetSceneObject().GetComponent<RawImage>()) icon->texture = picture;
  if (const auto callback = onLoaded) callback();
}

void UIEffectWithMask::Start() {
  const Mask* mask = GetSceneObject().GetComponentInParent<Mask>();
  if (!mask) return;
  const auto [lowerLeft, upperLeft, upperRight, lowerRight] = mask->GetElement().GetWorldCorners();
  for (const ParticleSystem* particles : GetSceneObject().GetComponentsInChildren<ParticleSystem>()) {
    Renderer* renderer = particles->GetSceneObject().GetComponent<Renderer>();
    const Ref<Material> material = renderer ? ElementAt(renderer->GetMaterials(), 0) : nullptr;
    if (!material) continue;
    material->floats["_UIMaskMinX"] = lowerLeft.x;
    material->floats["_UIMaskMinY"] = lowerLeft.y;
    material->floats["_UIMaskMaxX"] = upperRight.x;
    material->floats["_UIMaskMaxY"] = upperRight.y;
  }
}

SCRIPT_CLASS(UIWWWTexture,
             FUNCTION("LoadTexture",
                      [](UIWWWTexture& self, std::optional<std::string> url) { self.LoadTexture(url.value_or("")); }),
             OPERATION(InitLoadedCallback))

}  // namespace Mordane

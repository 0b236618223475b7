#include "mordane/engine/render/Capture.h"

#include "mordane/engine/render/FrameRecord.h"
#include "mordane/engine/script/ScriptState.h"

namespace Mordane::Engine {

// Index of the first byte of a pixel; y counts from the bottom.
static size_t Place(const Texture& texture, int x, int y) {
  return static_cast<size_t>((texture.height - 1 - y) * texture.width + x) * 4;
}

CapturedTexture::CapturedTexture(int itsWidth, int itsHeight, TextureFormat itsFormat) : format(itsFormat) {
  const TemporaryTarget blank(itsWidth, itsHeight, 0);
  width = itsWidth;
  height = itsHeight;
  pixels = std::move((*blank).pixels);
  ScriptState::NoteMemory(pixels.size());  // scripts keep pictures until their garbage is collected
}

void CapturedTexture::ReadPixels(const Texture& source) {
  const auto rowBytes = static_cast<size_t>(std::min(width, source.width)) * 4;
  for (int y = 0; y < std::min(height, source.height); ++y)
    std::copy_n(&source.pixels[Place(source, 0, y)], rowBytes, &pixels[Place(*this, 0, y)]);
  if (format == TextureFormat::RGB24)
    for (size_t alpha = 3; alpha < pixels.size(); alpha += 4) pixels[alpha] = 255;
}

void RenderInto(Camera& camera, RenderTexture& target) {
  struct Settings {  // restored however the drawing ends
    Camera& of;
    Ref<RenderTexture> target = of.targetTexture;
    CameraRenderType type = of.renderType;
    CameraClearFlags clearFlags = of.clearFlags;
    ~Settings() {
      of.targetTexture = target;
      of.renderType = type;
      of.clearFlags = clearFlags;
    }
  } const own{camera};
  camera.targetTexture = &target;
  if (std::exchange(camera.renderType, CameraRenderType::Base) == CameraRenderType::Overlay)
    camera.clearFlags = CameraClearFlags::Nothing;
  camera.Render();
}

void CopyThrough(const Texture& source, Texture& target, const Material& material) {
  const auto middle = [](int pixel, int count) {
    return (static_cast<float>(pixel) + 0.5f) / static_cast<float>(count);
  };
  for (int y = 0; y < target.height; ++y)
    for (int x = 0; x < target.width; ++x) {
      const Color color = SampleTexture(source, middle(x, target.width), middle(y, target.height));
      size_t place = Place(target, x, y);
      for (const float channel : {color.r, color.g, color.b, color.a})
        target.pixels[place++] = static_cast<uint8_t>(channel * 255 + 0.5f);
    }
  if (!FrameRecord::cameras.empty()) FrameRecord::cameras.back().passes.push_back({"Copy", 0, material, {}});
}

}  // namespace Mordane::Engine

#pragma once
#include "mordane/engine/render/Camera.h"
#include "mordane/engine/render/Renderer.h"

// Copies what cameras have drawn out of their targets.
namespace Mordane::Engine {

// With or without transparency.
DESCRIBE_ENUM(TextureFormat, int32_t, RGB24, RGBA32)

// A picture that stays after its target was given back.
class CapturedTexture : public Texture {
 public:
  CapturedTexture(int itsWidth, int itsHeight, TextureFormat itsFormat);  // throws unless both sides are 1 to 16384

  // Copies the source pixel by pixel from the lower left corner, as far as both textures reach.
  void ReadPixels(const Texture& source);
  void Destroy() { MarkDestroyed(); }

 private:
  TextureFormat format;
};

// A render texture that is given back at the end of its scope.
class TemporaryTarget {
 public:
  TemporaryTarget(int width, int height, int depthBits)
      : texture(RenderTexture::GetTemporary(width, height, depthBits)) {}
  ~TemporaryTarget() { RenderTexture::ReleaseTemporary(texture.Get()); }
  TemporaryTarget(const TemporaryTarget&) = delete;

  RenderTexture& operator*() const { return *texture.Raw(); }

 private:
  Ref<RenderTexture> texture;
};

// Makes the camera draw once into the target, then restores its settings. An overlay draws over what is there.
void RenderInto(Camera& camera, RenderTexture& target);
// Stretches the source over the target. No shader runs: the material is only recorded, as a pass "Copy" of the camera
// that drew last.
void CopyThrough(const Texture& source, Texture& target, const Material& material);

}  // namespace Mordane::Engine

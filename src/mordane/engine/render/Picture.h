#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "mordane/engine/Describe.h"
#include "mordane/engine/math/VectorTypes.h"

namespace Mordane::Engine {

// A picture.
struct Texture : Counted {
  int width = 0, height = 0;    // in pixels
  std::vector<uint8_t> pixels;  // red, green, blue, alpha; rows from the top
};
DESCRIBE_CLASS(Texture)

// A part of a texture, as widgets show it.
struct Sprite : Counted {
  Ref<Texture> texture;
  Vector2 corner;             // its upper left one, in pixels from the upper left of the texture
  Vector2 size;               // in pixels
  Vector2 pivot{0.5f, 0.5f};  // the point that widgets place, as a fraction of the size
};
DESCRIBE(Sprite, texture, corner, size, pivot)

// Returns the color at (u, v), 0 to 1 from the lower left corner, mixed from the four nearest pixels. Outside, the
// edge pixels go on.
Color SampleTexture(const Texture& texture, float u, float v);

// Throws if a picture has too many pixels to be decoded. A small file may claim, and even contain, any size.
void CheckPictureSize(uint32_t width, uint32_t height, uint64_t mostPixels);
constexpr uint64_t MostPixels = 4096 * 4096;
// These throw if the bytes are not a whole picture, or if it has more than `mostPixels`.
Ref<Texture> DecodePng(std::string_view bytes, uint64_t mostPixels = MostPixels);
Ref<Texture> DecodePicture(std::string_view bytes, uint64_t mostPixels = MostPixels);  // a PNG or a JPEG
// Decodes a picture from the web, which another player may have chosen. So it may have only 2048 x 2048 pixels. Throws
// also while the pictures from the web that are in use take 256 MB.
Ref<Texture> DecodeWebPicture(std::string_view bytes);
// The longest file to load for such a picture: as long as its pixels.
constexpr size_t LongestWebPicture = 2048 * 2048 * 4;
// Empty for a texture without pixels.
std::string EncodePng(const Texture& texture);

}  // namespace Mordane::Engine

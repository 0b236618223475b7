#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/Describe.h"
#include "engine/math/VectorTypes.h"

namespace engine {

struct Texture : Counted {
  int width = 0, height = 0;    // scripts can only read them: they tell how many pixels there are
  std::vector<uint8_t> pixels;  // red, green, blue, alpha; rows from the top
};
DESCRIBE_CLASS(Texture)

// A part of a texture, as widgets show it.
struct Sprite : Counted {
  Ref<Texture> texture;
  Vector2 corner, size;       // in pixels from the top left
  Vector2 pivot{0.5f, 0.5f};  // fraction of the size
};
DESCRIBE(Sprite, texture, corner, size, pivot)

// The colour at (u, v), 0 to 1 from the lower left corner, mixed from the four nearest pixels; the edges are held.
Color SampleTexture(const Texture& texture, float u, float v);

// Throws when the bytes are no whole picture.
Ref<Texture> DecodePng(std::string_view bytes);
Ref<Texture> DecodePicture(std::string_view bytes);  // a PNG or a JPEG
// Empty for a texture without pixels.
std::string EncodePng(const Texture& texture);

}  // namespace engine

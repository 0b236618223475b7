#include "engine/render/Picture.h"

#include <png.h>

#include "engine/script/ScriptClass.h"

namespace engine {

namespace {

constexpr uint64_t MostPixelsInAByte = 8 * 1032;  // one bit each, packed as tightly as the format can

// Frees what libpng keeps for one picture.
struct PngImage : png_image {
  PngImage() : png_image{} {
    version = PNG_IMAGE_VERSION;
    format = PNG_FORMAT_RGBA;
  }
  ~PngImage() { png_image_free(this); }
  [[noreturn]] void Fail() const { throw std::runtime_error(std::string("not a readable picture: ") + message); }
};

}  // namespace

void CheckPictureSize(uint32_t width, uint32_t height) {
  constexpr uint64_t highestPixelCount = 4096 * 4096;
  if (uint64_t{width} * height > highestPixelCount) throw std::runtime_error("the picture is too large");
}

Ref<Texture> DecodePng(std::string_view bytes) {
  PngImage image;
  if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) image.Fail();
  CheckPictureSize(image.width, image.height);
  if (uint64_t{image.width} * image.height > bytes.size() * MostPixelsInAByte)
    throw std::runtime_error("not a readable picture: the file is too short for its size");
  image.format = PNG_FORMAT_RGBA;
  auto texture = New<Texture>();
  texture->width = static_cast<int>(image.width);
  texture->height = static_cast<int>(image.height);
  texture->pixels.resize(PNG_IMAGE_SIZE(image));
  if (!png_image_finish_read(&image, nullptr, texture->pixels.data(), 0, nullptr)) image.Fail();
  return texture;
}

std::string EncodePng(const Texture& texture) {
  if (texture.pixels.empty()) return {};
  PngImage image;
  image.width = static_cast<png_uint_32>(texture.width);
  image.height = static_cast<png_uint_32>(texture.height);
  if (texture.pixels.size() != PNG_IMAGE_SIZE(image))
    throw std::logic_error("the pixels do not fit the texture's size");
  png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
  std::string bytes(size, '\0');
  if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, texture.pixels.data(), 0, nullptr)) image.Fail();
  bytes.resize(size);
  return bytes;
}

Color SampleTexture(const Texture& texture, float u, float v) {
  if (texture.width <= 0 || texture.height <= 0) return {};
  const float x = u * static_cast<float>(texture.width) - 0.5f, y = v * static_cast<float>(texture.height) - 0.5f;
  const float left = std::floor(x), low = std::floor(y), right = x - left, up = y - low;
  const auto pixel = [&](float column, float row) {
    const int i = std::clamp(static_cast<int>(column), 0, texture.width - 1);
    const int fromTop = texture.height - 1 - std::clamp(static_cast<int>(row), 0, texture.height - 1);
    const uint8_t* bytes = &texture.pixels[static_cast<size_t>(fromTop * texture.width + i) * 4];
    const auto part = [&](int channel) { return static_cast<float>(bytes[channel]) / 255.0f; };
    return Color{part(0), part(1), part(2), part(3)};
  };
  return Lerp(Lerp(pixel(left, low), pixel(left + 1, low), right),
              Lerp(pixel(left, low + 1), pixel(left + 1, low + 1), right), up);
}

SCRIPT_CLASS(Texture, COMPUTED("width", [](Texture& self) { return self.width; }),
             COMPUTED("height", [](Texture& self) { return self.height; }))

}  // namespace engine

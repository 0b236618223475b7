/*
 * Turns PNG bytes into RGBA textures and back with libpng's simplified interface. Both ways go
 * through a PngImage, whose destructor also frees libpng's state when an error is thrown. Decoding
 * reads the header first, so that the size is checked before memory is taken for the pixels.
 */
#include "engine/Picture.h"

#include <png.h>

namespace engine {

namespace {

constexpr uint64_t HighestPixelCount = 16384 * 16384;  // a header may claim any size

// Frees what libpng keeps for one picture.
struct PngImage : png_image {
  // libpng expects a zeroed structure with its version set before the first call.
  PngImage() : png_image{} {
    version = PNG_IMAGE_VERSION;
    format = PNG_FORMAT_RGBA;
  }
  ~PngImage() { png_image_free(this); }
  [[noreturn]] void Fail() const { throw std::runtime_error(std::string("not a readable picture: ") + message); }
};

}  // namespace

Ref<Texture> DecodePng(std::string_view bytes) {
  PngImage image;
  if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) image.Fail();
  // Widened to 64 bits first: 65536 times 65536 would wrap to 0 in 32 bits and pass the test.
  if (uint64_t{image.width} * image.height > HighestPixelCount) throw std::runtime_error("the picture is too large");
  // Reading the header has put the file's own format here, so RGBA must be asked for again before
  // the size is computed.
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
  // libpng reads as many bytes as width and height call for, 24 for 2 by 3 pixels, whatever the
  // buffer holds.
  if (texture.pixels.size() != PNG_IMAGE_SIZE(image))
    throw std::logic_error("the pixels do not fit the texture's size");
  // An upper bound for the buffer; the write replaces it with the length really used.
  png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
  std::string bytes(size, '\0');
  if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, texture.pixels.data(), 0, nullptr)) image.Fail();
  bytes.resize(size);
  return bytes;
}

}  // namespace engine

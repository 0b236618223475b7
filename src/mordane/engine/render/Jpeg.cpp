#include <csetjmp>
#include <cstdio>

#include "mordane/engine/render/Picture.h"

// Must follow <cstdio>, which it needs but does not include.
#include <jpeglib.h>

namespace Mordane::Engine {

namespace {

// The library reports errors by longjmp. So everything that needs freeing is a member here, outside the function that
// the jump leaves.
class JpegReader : jpeg_decompress_struct {
 public:
  JpegReader() : jpeg_decompress_struct{} {
    err = jpeg_std_error(&errors);
    client_data = this;
    errors.error_exit = Fail;
    errors.emit_message = [](j_common_ptr reader, int level) {
      if (level < 0) Fail(reader);  // a warning: the picture is cut short or broken
    };
    watch.progress_monitor = [](j_common_ptr reader) {
      constexpr int mostScans = 100;  // good pictures have about ten, and each passes the whole picture
      auto& self = *static_cast<JpegReader*>(reader->client_data);
      if (self.input_scan_number > mostScans) self.Leave("it has too many scans");
    };
  }
  ~JpegReader() { jpeg_destroy_decompress(this); }

  void Read(std::string_view bytes, uint64_t mostPixels, Texture& texture) {
    if (setjmp(failed)) throw std::runtime_error("not a readable picture: " + message);
    jpeg_create_decompress(this);
    progress = &watch;
    jpeg_mem_src(this, reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size());
    jpeg_read_header(this, TRUE);
    CheckPictureSize(image_width, image_height, mostPixels);
    out_color_space = JCS_EXT_RGBA;
    jpeg_start_decompress(this);
    texture.width = static_cast<int>(output_width);
    texture.height = static_cast<int>(output_height);
    texture.pixels.resize(size_t{output_width} * output_height * 4);
    while (output_scanline < output_height) {
      uint8_t* row = &texture.pixels[size_t{output_scanline} * output_width * 4];
      jpeg_read_scanlines(this, &row, 1);
    }
  }

 private:
  [[noreturn]] static void Fail(j_common_ptr reader) {
    char text[JMSG_LENGTH_MAX];
    reader->err->format_message(reader, text);
    static_cast<JpegReader*>(reader->client_data)->Leave(text);
  }
  [[noreturn]] void Leave(const char* why) {
    message = why;
    std::longjmp(failed, 1);
  }

  jpeg_error_mgr errors;
  jpeg_progress_mgr watch{};
  std::jmp_buf failed;
  std::string message;
};

}  // namespace

Ref<Texture> DecodePicture(std::string_view bytes, uint64_t mostPixels) {
  if (!bytes.starts_with("\xFF\xD8")) return DecodePng(bytes, mostPixels);
  const auto texture = New<Texture>();
  JpegReader().Read(bytes, mostPixels, *texture);
  return texture;
}

}  // namespace Mordane::Engine

#include "Common.h"
#include "mordane/engine/files/Encoding.h"
#include "mordane/engine/render/Picture.h"

using namespace Mordane::Engine;

namespace {

// Pixel (x, y) of each picture has the color (60 x, 100 y, 7).
TEST(PictureTest, HasItsColorsHoweverItIsStored) {
  const char* const pictures[] = {
      // 16 bits
      "iVBORw0KGgoAAAANSUhEUgAAAAUAAAACEAIAAABPmF1JAAAAHklEQVQImWNkYGBgYGe3sWFgYGDAJFkYGFJSGHACAG7bAry/"
      "Gd4jAAAAAElFTkSuQmCC",
      // 16 bits, interlaced
      "iVBORw0KGgoAAAANSUhEUgAAAAUAAAACEAIAAAE4n23fAAAALElEQVQImWXEMQHAIBAAsXQ6Uy8HEQhDGBIQ0AwB5V7K3pQZ6hzqY62agf8PHpcH"
      "rkU7K+IAAAAASUVORK5CYII=",
  };
  for (const char* picture : pictures) {
    const Ref<Texture> texture = DecodePicture(*DecodeBase64(picture));
    std::vector<uint8_t> wanted;
    for (const int y : {0, 1})
      for (const int x : {0, 1, 2, 3, 4})
        for (const int part : {60 * x, 100 * y, 7, 255}) wanted.push_back(static_cast<uint8_t>(part));
    EXPECT_EQ(texture->pixels, wanted);
  }
}

}  // namespace

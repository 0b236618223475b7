#include <sys/resource.h>

#include <ctime>

#include "Common.h"
#include "mordane/engine/files/Encoding.h"
#include "mordane/engine/files/Json.h"
#include "mordane/engine/render/Picture.h"

using namespace Mordane::Engine;

namespace {

TEST(LargeInputTest, ReadingAListOrAnObjectTakesTimeByItsLength) {
  const auto time = [](bool isList, int count) {
    std::string text = isList ? "[0" : "{\"\":0";
    for (int i = 1; i < count; ++i) text += isList ? ",{}" : fmt::format(",\"{}\":0", i);
    const std::clock_t start = std::clock();
    FromJson<JsonPart>(text + (isList ? "]" : "}"), "long");
    return std::clock() - start;
  };
  // The long text has 20 times as many parts. In quadratic time it would take 400 times as long.
  for (const bool isList : {true, false})
    EXPECT_LT(time(isList, 40'000), 150 * std::max<std::clock_t>(time(isList, 2'000), 1000)) << isList;
}

TEST(LargeInputTest, OnlyBracketsOutsideTextsCountAsLevels) {
  const std::string open(600, '['), close(600, ']');
  EXPECT_THROW(FromJson<JsonPart>(open + close, "deep"), ValueError);
  EXPECT_THROW(FromJson<JsonPart>(R"(["\\", )" + open + close + "]", "deep"), ValueError);
  EXPECT_EQ(FromJson<std::string>(R"("\")" + open + '"', "text"), '"' + open);
}

TEST(LargeInputTest, APictureIsRefusedBeforeRoomIsMadeForWhatItOnlyClaims) {
  const auto texture = New<Texture>();
  texture->width = texture->height = 1024;
  texture->pixels.resize(1024 * 1024 * 4);
  const std::string bytes = EncodePng(*texture);
  EXPECT_EQ(DecodePng(bytes)->width, 1024);
  try {
    DecodePng(bytes.substr(0, bytes.find("IDAT") + 8));
    ADD_FAILURE();
  } catch (const std::runtime_error& error) {
    EXPECT_NE(std::string(error.what()).find("too short for its size"), std::string::npos) << error.what();
  }
}

TEST(LargeInputTest, TooManyPixelsAreRefusedInEachFormat) {
  const char* const pictures[] = {// the beginnings of a PNG and a JPEG with 4097 x 4096 pixels
                                  "iVBORw0KGgoAAAANSUhEUgAAEAEAABAAAQAAAAA1GnKEAAAAAElEQVQ1rwYe",
                                  "/9j/wAARCBAAEAEDAREAAhEAAxEA/9oADAMBAAIAAwAAPwA="};
  for (const char* picture : pictures) {
    try {
      DecodePicture(*DecodeBase64(picture));
      ADD_FAILURE();
    } catch (const std::runtime_error& error) {
      EXPECT_STREQ(error.what(), "the picture is too large");
    }
  }
}

TEST(LargeInputTest, ThePassesOfAPictureAreBounded) {
  // A JPEG with 8 x 8 pixels, and one more pass of it.
  std::string bytes = *DecodeBase64(
      "/9j/2wBDAAEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQH/wgALCAAIAAgB"
      "AREA/8QAFAABAAAAAAAAAAAAAAAAAAAAAP/EABQQAQAAAAAAAAAAAAAAAAAAAAD/2gAIAQEAAAAAAA==");
  const std::string pass = *DecodeBase64("/9oACAEBAAE/AAA="), end = "\xFF\xD9";
  EXPECT_EQ(DecodePicture(bytes + pass + end)->width, 8);
  for (int i = 0; i < 1000; ++i) bytes += pass;
  EXPECT_THROW(DecodePicture(bytes + end), std::runtime_error);
}

TEST(LargeInputTest, TheTextsInAPictureTakeNoMemory) {
  const auto highestUse = [] {
    rusage use;
    getrusage(RUSAGE_SELF, &use);
    return use.ru_maxrss / 1024;  // in MB
  };
  const auto texture = New<Texture>();
  texture->width = texture->height = 1;
  texture->pixels.resize(4);
  std::string bytes = EncodePng(*texture);
  constexpr size_t behindSize = 33;
  const std::string text =  // unpacks to 4 MB
      *DecodeBase64("AAAPvHpUWHRhAAB42u3BMQEAAADCoKzrX8IYPkAB") + std::string(4000, '\0') +
      *DecodeBase64("LwMMVZah2hC8vg==");
  for (int i = 0; i < 200; ++i) bytes.insert(behindSize, text);
  const long before = highestUse();
  EXPECT_EQ(DecodePng(bytes)->width, 1);
  EXPECT_LT(highestUse(), before + 200);
}

}  // namespace

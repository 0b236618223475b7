#include "Common.h"
#include "mordane/engine/math/Random.h"

using Mordane::Engine::Random;

TEST(Random, GivesThePublishedSequence) {
  const struct {
    int32_t seed;
    std::vector<int32_t> numbers;
  } cases[] = {
      {0, {1559595546, 1755192844, 1649316166, 1198642031, 442452829}},
      {42, {1434747710, 302596119, 269548474}},
      {-42, {1434747710, 302596119, 269548474}},
  };
  for (const auto& [seed, numbers] : cases) {
    Random random(7);
    random.Next();
    random.Seed(seed);
    for (const int32_t number : numbers) EXPECT_EQ(random.Next(), number);
  }
}

TEST(Random, DrawsFromRanges) {
  Random random(INT32_MIN), twin(INT32_MIN);
  EXPECT_EQ(random.Range(3, 3), 3);
  twin.Next();
  EXPECT_THROW(random.Range(3, 2), std::invalid_argument);
  EXPECT_EQ(random.Next(), twin.Next());  // an empty range uses up a number, an invalid range does not

  int counts[5] = {};
  bool below = false, above = false;
  for (int i = 0; i < 5000; ++i) {
    ++counts[random.Range(-2, 3) + 2];
    const float number = random.Range(-1.0f, 4.0f);
    EXPECT_TRUE(number >= -1 && number <= 4);
    const int wide = random.Range(INT32_MIN, INT32_MAX);
    below |= wide < -2'000'000'000;
    above |= wide > 2'000'000'000;
  }
  for (const int count : counts) EXPECT_NEAR(count, 1000, 150);
  EXPECT_TRUE(below && above);
}

#include <atomic>
#include <thread>

#include "Common.h"
#include "mordane/engine/tasks/Jobs.h"

using namespace Mordane::Engine;

TEST(JobsTest, EachIndexRunsOnceInEachRun) {
  std::vector<int> first(1000), second(33);
  ParallelJob a([&](int index) { ++first[static_cast<size_t>(index)]; }),
      b([&](int index) { ++second[static_cast<size_t>(index)]; });
  for (int run = 0; run < 50; ++run) {
    a.Schedule(1000, 32);
    b.Schedule(run % 2 ? 33 : 0, 32);
  }
  a.Complete();
  b.Complete();
  EXPECT_EQ(first, std::vector(1000, 50));
  EXPECT_EQ(second, std::vector(33, 25));
}

TEST(JobsTest, TwoThreadsWorkWhileTheMainOneGoesOn) {
  std::atomic<int> begun = 0;
  const auto awaitBoth = [&] {
    const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (begun < 2 && std::chrono::steady_clock::now() < limit) std::this_thread::yield();
    return begun == 2;
  };
  bool hasMet[2] = {};
  {
    ParallelJob job([&](int index) {
      ++begun;
      hasMet[index] = awaitBoth();
    });
    job.Schedule(2, 1);
    EXPECT_TRUE(awaitBoth());
  }
  EXPECT_TRUE(hasMet[0] && hasMet[1]);
}

#include "Common.h"
#include "foundation/Pools.h"
#include "foundation/Singleton.h"

namespace {

struct Manager : Corvane::Singleton<Manager> {
  int value = 0;
};

TEST(SingletonTest, IsMadeOnceAndAnewAfterAReset) {
  Manager::GetInstance().value = 1;
  EXPECT_EQ(Manager::GetInstance().value, 1);
  Corvane::ResetSingletons();
  EXPECT_EQ(Manager::GetInstance().value, 0);
}

struct Shot {
  static inline int made = 0, recycled = 0;
  Shot() { ++made; }
  void MRecycleObject() { ++recycled; }
};

TEST(PoolsTest, ObjectPoolGrowsTo64AndDropsTheRest) {
  auto& pool = Mordane::MObjectPool<Shot>::GetInstance();
  std::vector<std::unique_ptr<Shot>> out;
  std::map<int, int> madeAt;  // objects that exist after so many were taken
  for (int taken = 1; taken <= 70; ++taken) {
    out.push_back(pool.Create());
    madeAt[taken] = Shot::made;
  }
  EXPECT_EQ(madeAt[8], 8);
  EXPECT_EQ(madeAt[9], 16);
  EXPECT_EQ(madeAt[16], 16);
  EXPECT_EQ(madeAt[17], 32);
  EXPECT_EQ(madeAt[64], 64);
  EXPECT_EQ(madeAt[70], 70);
  for (auto& shot : out) pool.Destroy(std::move(shot));
  EXPECT_EQ(Shot::recycled, 64);
}

TEST(PoolsTest, AListComesBackEmptyWithItsMemory) {
  auto list = Mordane::ListPool<int>::Pop();
  list.assign(100, 7);
  Mordane::ListPool<int>::Push(std::move(list));
  list = Mordane::ListPool<int>::Pop();
  EXPECT_TRUE(list.empty());
  EXPECT_GE(list.capacity(), 100u);
}

}  // namespace

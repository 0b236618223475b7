#include "Common.h"
#include "mordane/foundation/Pools.h"
#include "mordane/foundation/Singleton.h"

namespace {

constexpr const char* ScriptModule(const void*) { return "Test"; }
using Mordane::Engine::TypeInfoOf;

struct Manager : Mordane::Corvane::Singleton<Manager> {
  int value = 0;
};

TEST(SingletonTest, IsMadeOnceAndAnewAfterAReset) {
  Manager::GetInstance().value = 1;
  EXPECT_EQ(Manager::GetInstance().value, 1);
  Mordane::Corvane::ResetSingletons();
  EXPECT_EQ(Manager::GetInstance().value, 0);
}

class SoundBox : public Mordane::Corvane::SingletonComponent<SoundBox> {
 public:
  int stopped = 0;
};
DESCRIBE(SoundBox)

struct Speaker : Mordane::Component {
  static inline SoundBox* heard = nullptr;
  void OnDestroy() override { ++(heard = &SoundBox::GetInstance())->stopped; }
};
DESCRIBE(Speaker)

TEST(SingletonComponentTest, TheFirstLiveOneIsTheInstance) {
  using Mordane::SceneObject;
  const size_t before = SceneObject::Roots().size();
  SoundBox& made = SoundBox::GetInstance();
  EXPECT_EQ(&SoundBox::GetInstance(), &made);
  EXPECT_EQ(SceneObject::Roots().size(), before + 1);
  SoundBox& second = SceneObject::Create("second").AddComponent<SoundBox>();
  EXPECT_EQ(&SoundBox::GetInstance(), &made);
  made.GetSceneObject().Destroy();
  EXPECT_EQ(&SoundBox::GetInstance(), &second);

  // While the world is cleared, its components can still find the singleton that goes with them.
  SceneObject::Create("speaker").AddComponent<Speaker>();
  Mordane::World::Clear();
  EXPECT_EQ(Speaker::heard, &second);
  EXPECT_TRUE(SceneObject::Roots().empty());
}

struct Shot {
  static inline int made = 0, recycled = 0;
  Shot() { ++made; }
  void MRecycleObject() { ++recycled; }
};

TEST(PoolsTest, ObjectPoolGrowsTo64AndDropsTheRest) {
  auto& pool = Mordane::MObjectPool<Shot>::GetInstance();
  std::vector<std::unique_ptr<Shot>> out;
  std::map<int, int> madeAt;  // how many objects exist, by the number taken so far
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

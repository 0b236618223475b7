#include <cstdlib>
#include <new>

#include "mordane/fight/DamageManager.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/BuffResult.h"
#include "mordane/fight/records/FightTarget.h"
#include "shared/FightFixture.h"

// Counts the heap allocations of C++ code. Builds with one of these sanitizers leave this test out, because they bring
// their own allocator.
#if !__has_feature(address_sanitizer) && !__has_feature(thread_sanitizer)
static size_t allocations = 0;
void* operator new(size_t size) {
  ++allocations;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace Mordane {
namespace {

// Hits its carrier and looks for its nearest neighbor every 50 ms.
struct BuffResultConfItch : BuffResultConfOf<-3> {};
DESCRIBE(BuffResultConfItch)
struct BuffResultItch final : BuffResultBase {
  using Conf = BuffResultConfItch;
  explicit BuffResultItch(Conf& conf) : BuffResultBase(conf) {}
  bool OnStart(BuffData& buff) override {
    buff.Every(this, 50, 50, [&buff] {
      Targets(buff.carrier, static_cast<int>(FightTargetType::Others), 0).Nearest({}, 3);
      DamageManager::OnSingleDamage(buff.casterSnapshot, buff.carrier, DamageResultType::Common, false, 1, 0,
                                    {.damageSourceType = DamageSourceType::Buff}, false);
    });
    return true;
  }
};

class AllocationTest : public FightFixture {};

TEST_F(AllocationTest, ATickThatCreatesNothingTakesNoMemory) {
  AddRows({BuffResults::RowOf<BuffResultItch>()});
  RegisterTypes(BuffResults::Confs());
  Lua(R"(
    function HeroBeDamaged() end
    rows.table_buff = {[1] = {id = 1, addProbability = 10000, resultConfs = {{type = "BuffResultConfItch"}}}})");
  for (int i = 0; i < 50; ++i) BuffManager::AddBuff(Monster(), 1);
  Ticks(3);
  const size_t before = allocations;
  Ticks(20);
  EXPECT_EQ(allocations, before);
}

}  // namespace
}  // namespace Mordane
#endif

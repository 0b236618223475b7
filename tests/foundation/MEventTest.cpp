#include "Common.h"
#include "mordane/foundation/MEvent.h"

using Mordane::MEvent;

namespace {

// Each handler appends its letter to the log. A test can give it something else to do in its first call.
struct Calls {
  MEvent<> event;
  std::string log;
  std::map<char, int32_t> ids;
  std::map<char, std::function<void()>> first;

  void Add(char name) {
    ids[name] = event.Register([this, name] {
      log += name;
      if (const auto found = first.extract(name)) found.mapped()();
    });
  }
  std::string Invoke() {
    log.clear();
    event.Invoke();
    return log;
  }
};

TEST(MEventTest, HandlersComeAndGoDuringTheCall) {
  Calls calls;
  for (const char name : {'A', 'B', 'C'}) calls.Add(name);
  EXPECT_EQ(calls.ids, (std::map<char, int32_t>{{'A', 1}, {'B', 2}, {'C', 3}}));
  calls.first['A'] = [&] {
    calls.event.Unregister(1);
    calls.event.Unregister(2);
    calls.Add('D');
  };
  EXPECT_EQ(calls.Invoke(), "ACD");
  EXPECT_EQ(calls.ids['D'], 2 + 65536);  // B's slot was free at once, A's slot only after A returned
  calls.Add('E');
  EXPECT_EQ(calls.ids['E'], 1 + 65536);
  for (const int32_t stale : {0, 1, 2}) calls.event.Unregister(stale);
  EXPECT_EQ(calls.Invoke(), "CDE");
  EXPECT_THROW(calls.event.Unregister(4), std::out_of_range);
}

TEST(MEventTest, TheListMayBeClearedAndCalledFromAHandler) {
  Calls calls;
  for (const char name : {'A', 'B', 'C'}) calls.Add(name);
  calls.first['B'] = [&] { calls.event.Invoke(); };
  EXPECT_EQ(calls.Invoke(), "ABABCC");

  calls.first['B'] = [&] {
    calls.event.Invoke();  // this inner call runs C, which clears the list
    EXPECT_FALSE(calls.event.IsEmpty());
    calls.Add('D');
  };
  calls.first['C'] = [&] { calls.event.UnregisterAll(); };
  EXPECT_EQ(calls.Invoke(), "ABABCD");
  EXPECT_EQ(calls.Invoke(), "D");
  calls.event.UnregisterAll();
  EXPECT_TRUE(calls.event.IsEmpty());
  EXPECT_EQ(calls.Invoke(), "");
}

TEST(MEventTest, AnErrorLeavesTheCallAndFreesTheSlot) {
  MEvent<int&> event;
  struct {
    MEvent<int&>& event;
    int32_t id;
  } self{event, 0};
  self.id = event.Register([&self](int&) {
    self.event.Unregister(self.id);
    throw std::runtime_error("no");
  });
  const int32_t next = event.Register([](int& count) { ++count; });
  int count = 0;
  EXPECT_THROW(event.Invoke(count), std::runtime_error);
  EXPECT_EQ(count, 0);
  event.Invoke(count);
  EXPECT_EQ(count, 1);
  event.Unregister(next);
  EXPECT_TRUE(event.IsEmpty());
}

// The table grows while a handler runs from it.
TEST(MEventTest, ManyHandlersRegisteredByAHandler) {
  MEvent<int&> event;
  event.Register([&event](int& count) {
    if (count++ == 0)
      for (int i = 0; i < 1000; ++i) event.Register([](int& inner) { ++inner; });
  });
  int count = 0;
  event.Invoke(count);
  EXPECT_EQ(count, 1001);
}

}  // namespace

#include <cstdio>

#include "Common.h"

namespace {

// Marks in the log where each test begins and ends, so that `./test` can show what a failed test logged.
class LogMarks : public ::testing::EmptyTestEventListener {
  void OnTestStart(const ::testing::TestInfo& test) override { Mark("RUN", test); }
  void OnTestEnd(const ::testing::TestInfo& test) override { Mark(test.result()->Failed() ? "FAILED" : "OK", test); }

  static void Mark(const char* state, const ::testing::TestInfo& test) {
    std::fprintf(stderr, "[ %s ] %s.%s\n", state, test.test_suite_name(), test.name());
  }
};

[[maybe_unused]] const bool areSet = (::testing::UnitTest::GetInstance()->listeners().Append(new LogMarks), true);

}  // namespace

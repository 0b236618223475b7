#include <fcntl.h>
#include <unistd.h>

#include "Common.h"
#include "mordane/engine/Log.h"

using namespace Mordane::Engine;

namespace {

TEST(LogTest, ATerminalObeysNoLine) {
  testing::internal::CaptureStderr();
  LogError("\x1B]0;a server's title\a\tand\nmore: \u009B2J \u00E9");
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "error: ?]0;a server's title?\tand\nmore: \xC2?2J \u00E9\n");
}

TEST(LogTest, ALineThatCanNotBeWrittenIsLost) {
  const int kept = dup(STDERR_FILENO), full = open("/dev/full", O_WRONLY);
  dup2(full, STDERR_FILENO);
  EXPECT_NO_THROW(LogError("lost"));
  dup2(kept, STDERR_FILENO);
  close(kept);
  close(full);
}

}  // namespace

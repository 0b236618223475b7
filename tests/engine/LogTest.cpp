#include <fcntl.h>
#include <unistd.h>

#include "Common.h"
#include "engine/Log.h"

using namespace engine;

namespace {

TEST(LogTest, ALineThatCanNotBeWrittenIsLost) {
  const int kept = dup(STDERR_FILENO), full = open("/dev/full", O_WRONLY);
  dup2(full, STDERR_FILENO);
  EXPECT_NO_THROW(LogError("lost"));
  dup2(kept, STDERR_FILENO);
  close(kept);
  close(full);
}

}  // namespace

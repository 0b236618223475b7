#include <thread>

#include "Common.h"
#include "mordane/engine/files/File.h"
#include "shared/KilledProcess.h"

using namespace Mordane::Engine;

TEST(FileTest, WhoeverWritesAFileItIsAlwaysWhole) {
  const TemporaryFolder folder;
  const std::string path = folder / "save";
  WriteFile(path, "a");
  const auto write = [&](char letter) {
    for (size_t size = 1; size < 300; ++size) WriteFile(path, std::string(size * 100, letter));
  };
  std::thread one(write, 'b'), two(write, 'c');
  for (int i = 0; i < 500; ++i) {
    const std::string save = ReadFile(path);
    ASSERT_TRUE(!save.empty() && save.find_first_not_of(save[0]) == save.npos) << save.size() << " bytes";
  }
  one.join();
  two.join();
  EXPECT_EQ(ReadFile(path).size(), 29900);
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.ToString()), {}), 1);
}

TEST(FileTest, WhatIsLeftOfAKilledProcessNeverReceivesASecret) {
  namespace fs = std::filesystem;
  const TemporaryFolder folder;
  const std::string path = folder / "session", left = path + std::string(UnfinishedEnding);
  const auto writeSecret = [&] {
    WriteFile(path, "token", FileKind::Secret);
    EXPECT_EQ(fs::symlink_status(path).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    EXPECT_FALSE(fs::exists(fs::symlink_status(left)));
  };
  WriteFile(left, "part");
  const std::string isOpen = "/proc/self/fd/" + std::to_string(open(left.c_str(), O_RDONLY));
  writeSecret();
  EXPECT_EQ(ReadFile(isOpen), "part");
  close(std::stoi(isOpen.substr(isOpen.rfind('/') + 1)));
  WriteFile(folder / "elsewhere", "old");
  fs::create_symlink(folder / "elsewhere", left);
  writeSecret();
  EXPECT_EQ(ReadFile(folder / "elsewhere"), "old");
}

TEST(FileTest, WhatAPlayerWouldMissIsOnTheDiskBeforeItReplacesTheOldFile) {
  const TemporaryFolder folder;
  const auto calls = [&](FileKind kind) {
    std::string names;
    Mordane::WatchProcess([&] { return WriteFile(folder / "save", "new", kind), true; },
                          [&](const Mordane::SystemCall& call) {
                            if (call.entry.nr == SYS_fsync)
                              names += "flush ";
                            else if (Mordane::ChangesFiles(call) && call.entry.nr != SYS_openat)
                              names += call.entry.nr == SYS_write ? "write " : "rename ";
                          });
    return names;
  };
  EXPECT_EQ(calls(FileKind::Kept), "write flush rename flush ") << "at last the new name in the folder";
  EXPECT_EQ(calls(FileKind::Secret), "write flush rename flush ");
  EXPECT_EQ(calls(FileKind::Renewable), "write rename ") << "what can be made again costs no waiting";
}

TEST(FileTest, TheTemporaryFoldersOfAKilledProcessAreRemovedAndThoseOfARunningOneStay) {
  const TemporaryFolder parent;
  const auto start = [&] {
    setenv("TMPDIR", parent.ToString().c_str(), 1);
    const TemporaryFolder one, two;
    WriteFile(two / "game/save", "");
    const auto count = std::distance(std::filesystem::directory_iterator(parent.ToString()), {});
    if (count == 2) raise(SIGKILL);
    std::fprintf(stderr, "%td folders", count);
  };
  for (int i = 0; i < 2; ++i) EXPECT_EXIT(start(), testing::KilledBySignal(SIGKILL), "");
}

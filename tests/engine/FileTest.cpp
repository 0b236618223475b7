#include <thread>

#include "Common.h"
#include "engine/files/File.h"
#include "game/KilledProcess.h"

using namespace engine;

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

#include <thread>

#include "Common.h"
#include "engine/files/File.h"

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

#include "engine/base/FileWriter.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <atomic>
#include <map>
#include <random>

namespace engine {
namespace {

class FileWriterTest : public testing::Test {
protected:
    ~FileWriterTest() override { std::filesystem::remove_all(folder); }

    static FileWriter::Bytes Text(const std::string& text) { return std::make_shared<const std::string>(text); }

    const Path folder = Path(testing::TempDir()) / ("writer" + std::to_string(::getpid()));
};

TEST_F(FileWriterTest, FindsTheNewestContentBeforeItIsOnTheDisk) {
    std::map<Path, std::string> expected;    // an empty text means that there is no such file
    {
        FileWriter writer([](const Path& path, int) { return ADD_FAILURE() << path, false; });
        const auto read = [&](const Path& path) {
            const FileWriter::Bytes waiting = writer.Find(path);
            return waiting ? *waiting : ReadFile(path).value_or("");
        };
        std::mt19937 random(1);
        for (int i = 0; i < 3000; ++i) {
            const Path path = folder / std::to_string(random() % 3) / std::to_string(random() % 3);
            std::string& text = expected[path];
            ASSERT_EQ(read(path), text);
            if (random() % 3 == 0) {
                EXPECT_TRUE(writer.Delete(path));
                text.clear();
            } else {
                text = std::string(1 + random() % 20000, static_cast<char>('a' + i % 26));
                writer.Write(path, Text(text));
            }
            if (i % 500 == 0) writer.Flush();
            ASSERT_EQ(read(path), text);
        }
    }
    for (const auto& [path, text] : expected) EXPECT_EQ(ReadFile(path).value_or(""), text) << "its end has written all";
}

TEST_F(FileWriterTest, WritesMoreThanItsBufferHolds) {
    FileWriter writer([](const Path& path, int) { return ADD_FAILURE() << path, false; });
    const auto large = Text(std::string(9 << 20, 'x'));
    for (int i = 0; i < 8; ++i) writer.Write(folder / std::to_string(i), large);
    writer.Flush();
    for (int i = 0; i < 8; ++i) EXPECT_EQ(std::filesystem::file_size(folder / std::to_string(i)), large->size());
}

TEST_F(FileWriterTest, ReportsAndDropsAFileThatCannotBeWritten) {
    WriteFile(folder / "blocker", "");
    std::atomic<int> error = 0;
    FileWriter writer([&](const Path&, int number) { return error = number, false; });
    writer.Write(folder / "blocker/file", Text("x"));
    writer.Flush();
    EXPECT_EQ(error, ENOTDIR);
    EXPECT_FALSE(writer.Find(folder / "blocker/file"));
}

TEST_F(FileWriterTest, WritesAFileAgainWhenThereIsRoom) {
    WriteFile(folder / "blocker", "");
    FileWriter writer([&](const Path&, int) { return std::filesystem::remove(folder / "blocker"); });
    writer.Write(folder / "blocker/file", Text("x"));
    writer.Flush();
    EXPECT_EQ(ReadFile(folder / "blocker/file"), "x");
}

}    // namespace
}    // namespace engine

#include "engine/bridge/WebPage.h"

#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "support/WaitUntil.h"

namespace engine {
namespace {

TEST(WebPageTest, OnlyWebAddressesReachTheBrowserAndEachAsOneWord) {
    const Path folder = Path(testing::TempDir()) / "browser", opened = folder / "opened";
    const Path program = folder / "xdg-open";
    ASSERT_TRUE(WriteFile(program, "#!/bin/sh\ncd '" + folder.string() + "' && printf '%s,' \"$@\" >new && mv new opened\n"));
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    const std::string path = std::getenv("PATH");
    ::setenv("PATH", (folder.string() + ":" + path).c_str(), 1);

    for (const char* refused : {"", "file:///etc/passwd", "javascript:alert()", "-v http://a.test", "/bin/true"}) {
        EXPECT_FALSE(OpenWebPage(refused)) << refused;
    }
    EXPECT_FALSE(std::filesystem::exists(opened));
    EXPECT_TRUE(OpenWebPage("https://a.test/?a=$(id) b;ls"));
    EXPECT_TRUE(WaitUntil([&] { return std::filesystem::exists(opened); }));
    EXPECT_EQ(ReadFile(opened), "https://a.test/?a=$(id) b;ls,");
    ::setenv("PATH", path.c_str(), 1);
    std::filesystem::remove_all(folder);
}

}    // namespace
}    // namespace engine

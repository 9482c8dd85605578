#include "engine/bridge/WebPage.h"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "support/WaitUntil.h"

namespace engine {
namespace {

TEST(WebPageTest, ABrowserGetsOnlyAWebAddressAsOneWordAndNoConnection) {
    const int connection = ::dup2(::socket(AF_INET, SOCK_STREAM, 0), 100);    // shells use the first numbers from 10 on
    const Path folder = Path(testing::TempDir()) / "browser", opened = folder / "opened";
    const Path program = folder / "xdg-open";
    ASSERT_TRUE(WriteFile(program, Format("#!/bin/sh\ncd '{0}' && printf '%s,' \"$@\" >new\n"
                                          "readlink /proc/$$/fd/{1} >>new\nmv new opened\n",
                                          folder.string(), connection)));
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
    ::close(connection);
    std::filesystem::remove_all(folder);
}

}    // namespace
}    // namespace engine

#include "engine/app/Application.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>

#include "engine/graphics/QualitySettings.h"

namespace engine {
namespace {

TEST(Application, DrawsLittleMoreOftenThanTheDisplay) {
    ::setenv("SDL_VIDEODRIVER", "offscreen", 1);    // like a window whose driver never waits
    const Path folder = Path(testing::TempDir()) / "application";
    {
        Application application({.frames = 10, .sound = folder / "sound.wav", .data = folder}, {.width = 16, .height = 16});
        ASSERT_TRUE(application.IsOpen());
        QualitySettings::Current().vSyncCount = 4;    // refreshes for each frame
        const auto begin = std::chrono::steady_clock::now();
        EXPECT_EQ(application.Run([] {}), 0);
        EXPECT_GT(std::chrono::steady_clock::now() - begin, std::chrono::milliseconds(590)) << "at 60 Hz, they take 667 ms";
        QualitySettings::Current() = {};
    }
    std::filesystem::remove_all(folder);
    ::unsetenv("SDL_VIDEODRIVER");
}

}    // namespace
}    // namespace engine

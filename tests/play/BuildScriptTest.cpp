#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/base/Files.h"

namespace {

using engine::Path;

/// The place that the last build of this project has written down.
std::string BuildAt(const Path& project) {
    EXPECT_EQ(std::system(("'" + project.string() + "/scripts/build' build").c_str()), 0);
    return engine::ReadFile(project / "build/place").value_or("nothing");
}

TEST(BuildScript, BuildsTheProjectWhereItIsAfterItWasCopiedOrMoved) {
    const Path folder = Path(testing::TempDir()) / "projects", first = folder / "first", copy = folder / "copy",
               moved = folder / "moved";
    std::filesystem::create_directories(first / "scripts");
    std::filesystem::copy_file(SOURCE_DIR "/scripts/build", first / "scripts/build");
    engine::WriteFile(first / "CMakeLists.txt", R"(
        cmake_minimum_required(VERSION 3.25)
        project(small NONE)
        add_custom_target(place ALL COMMAND ${CMAKE_COMMAND} -E echo_append ${CMAKE_SOURCE_DIR} > ${CMAKE_BINARY_DIR}/place))");
    EXPECT_EQ(BuildAt(first), first);
    std::filesystem::copy(first, copy, std::filesystem::copy_options::recursive);
    EXPECT_EQ(BuildAt(copy), copy);
    std::filesystem::rename(first, moved);
    EXPECT_EQ(BuildAt(moved), moved);
    std::filesystem::remove_all(folder);
}

}    // namespace

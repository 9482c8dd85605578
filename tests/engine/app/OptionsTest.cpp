#include <gtest/gtest.h>

#include "engine/app/Options.h"

namespace engine {
namespace {

std::string ErrorOf(std::vector<const char*> words) {
    words.insert(words.begin(), "client");
    std::string error;
    const bool isGood = Options::Parse(static_cast<int>(words.size()), words.data(), error).has_value();
    EXPECT_EQ(isGood, error.empty());
    return error;
}

TEST(Options, WrongWordsEndInOneClearLine) {
    EXPECT_EQ(ErrorOf({"--headless", "--frames", "5", "--step", "0.05", "--size", "640x360", "--sound", "mix.wav"}), "");
    EXPECT_EQ(ErrorOf({"--help"}), "");
    EXPECT_EQ(ErrorOf({"--frames"}), "--frames needs a value");
    EXPECT_EQ(ErrorOf({"--frames", "many"}), "--frames can't be many");
    EXPECT_EQ(ErrorOf({"--size", "640"}), "--size can't be 640");
    EXPECT_EQ(ErrorOf({"--size", "0x5"}), "--size can't be 0x5");
    EXPECT_EQ(ErrorOf({"--step", "-1"}), "--step can't be -1");
    EXPECT_EQ(ErrorOf({"--colour", "red"}), "unknown option --colour");
    EXPECT_EQ(ErrorOf({"play"}), "unknown argument play");
}

}    // namespace
}    // namespace engine

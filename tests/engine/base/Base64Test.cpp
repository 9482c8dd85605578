#include "engine/base/Base64.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Base64, DecodesWhatItEncodesAndRefusesAllElse) {
    const std::pair<std::string, const char*> cases[] = {
        {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {std::string("\0\xFF\xFE\0", 4), "AP/+AA=="}};
    for (const auto& [bytes, text] : cases) {
        EXPECT_EQ(ToBase64(bytes), text);
        EXPECT_EQ(FromBase64(text), bytes);
    }
    for (const char* wrong : {"Zg", "Zg=", "Z===", "====", "Zg==Zg==", "Z g=", " Zm9v   ", "Zm9\n", "Zm9-", "Zm\xC3\xA9"})
        EXPECT_FALSE(FromBase64(wrong)) << wrong;
}

}    // namespace
}    // namespace engine

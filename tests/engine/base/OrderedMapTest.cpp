#include "engine/base/OrderedMap.h"

#include <gtest/gtest.h>

#include <string>

namespace engine {
namespace {

TEST(OrderedMap, KeysKeepTheirOrderAndValuesTheirPlace) {
    OrderedMap<std::string, int> counts;
    int& well = counts["well"];
    for (int i = 0; i < 1000; ++i) counts[std::to_string(i)] = i;
    well = 5;
    EXPECT_EQ(counts["well"], 5);
    for (int i = 1; i < 999; ++i) EXPECT_TRUE(counts.erase(std::to_string(i)));
    EXPECT_FALSE(counts.erase("7"));
    counts["7"] = 8;
    const OrderedMap<std::string, int> moved = std::move(counts);
    std::string text;
    for (const auto& [key, count] : moved) text += key + "=" + std::to_string(count) + " ";
    EXPECT_EQ(text, "well=5 0=0 999=999 7=8 ");
    EXPECT_TRUE(counts.empty());
    EXPECT_EQ(counts.Find("well"), nullptr);
    EXPECT_EQ(*moved.Find("7"), 8);
}

}    // namespace
}    // namespace engine

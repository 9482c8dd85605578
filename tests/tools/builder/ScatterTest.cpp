#include "maps/Scatter.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace builder {
namespace {

TEST(Scatter, CopiesStandOnTheGroundWithinTheirCircle) {
    // A slope whose height equals x.
    const engine::Ref<engine::Mesh> slope = engine::MakeAsset<engine::Mesh>();
    slope->positions = {{-50, -50, -50}, {-50, -50, 50}, {50, 50, 50}, {50, 50, -50}};
    slope->SetIndices(std::array<std::uint32_t, 6>{0, 1, 2, 0, 2, 3});
    Ground ground;
    ground.Add(*slope, engine::Matrix4(1.0f));

    Scatter scatter{.map = "isle_main", .count = 500, .center = {10, -20}, .radius = 5, .size = {2, 3}};
    const Json places = scatter.FindPlaces(ground);
    ASSERT_EQ(places.size(), 500u);
    float nearest = 100, farthest = 0;
    for (const Json& numbers : places) {
        engine::Matrix4 place;
        engine::ReadValue(place, numbers);
        const engine::Vector3 position(place[3]);
        EXPECT_NEAR(position.y, position.x, 0.002f);
        const float distance = glm::distance(engine::Vector2(position.x, position.z), scatter.center);
        nearest = std::min(nearest, distance);
        farthest = std::max(farthest, distance);
        const float size = glm::length(engine::Vector3(place[1]));
        EXPECT_TRUE(size > 1.99f && size < 3.01f) << size;
    }
    EXPECT_LT(nearest, 1);
    EXPECT_TRUE(farthest > 4.5f && farthest < 5.01f) << farthest;

    EXPECT_EQ(scatter.FindPlaces(ground), places);
    scatter.seed = 2;
    EXPECT_NE(scatter.FindPlaces(ground), places);
    for (const int count : {-1, 1000000000}) {
        scatter.count = count;
        EXPECT_THROW(scatter.FindPlaces(ground), ContentError);
    }
    scatter.count = 50;
    scatter.center = {50, 0};    // where the ground ends
    EXPECT_THROW(scatter.FindPlaces(ground), ContentError);
}

}    // namespace
}    // namespace builder

/*
 * Gives the movement tests a small world of boxes below one `map` object and a clock with a fixed
 * step, so that places can be worked out by hand. Tests add blocks and movers, run frames and
 * compare places with `EXPECT_AT`, which allows an error below 0.001.
 */
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>

#include "core/util/GameLayers.h"
#include "engine/base/Clock.h"
#include "engine/object/SceneObject.h"
#include "engine/physics/BoxCollider.h"
#include "script/DescribeAll.h"
#include "support/Frames.h"

namespace client {

inline constexpr float infinite = std::numeric_limits<float>::infinity();
inline constexpr float noNumber = std::numeric_limits<float>::quiet_NaN();

/// Objects to walk on, fly over and climb. A frame takes a quarter of a second.
class MovementFixture : public testing::Test {
protected:
    static constexpr float frame = 0.25f;

    static void SetUpTestSuite() { DescribeAll(); }
    MovementFixture() { Clock::SetStep(frame); }
    ~MovementFixture() override {
        // The clock is shared by all tests, so its scale and step are put back after the objects
        // are gone.
        DestroyNow(&map);
        FinishDestroys();
        Clock::SetScale(1);
        Clock::SetStep(0);
    }

    SceneObject& Add(Vector3 position = {}, SceneObject* parent = nullptr) {
        SceneObject& object = SceneObject::Create("thing", parent ? parent : &map);
        object.GetTransform().SetPosition(position);
        return object;
    }
    /// Adds a block with its top at this position.
    SceneObject& AddBlock(int layer, Vector3 top, Vector3 size = {10, 1, 10}) {
        // A block is placed by its centre: a top at 2 and a height of 1 give a centre at 1.5.
        SceneObject& block = Add(top - up * (size.y / 2));
        block.AddComponent<BoxCollider>()->size = size;
        block.SetLayer(layer);
        return block;
    }

    SceneObject& map = SceneObject::Create("map");
};

#define EXPECT_AT(place, expected) EXPECT_LT(glm::distance(place, expected), 1e-3f) << "it is " << Words(place)

inline std::string Words(Vector3 place) {
    return std::to_string(place.x) + " " + std::to_string(place.y) + " " + std::to_string(place.z);
}

}    // namespace client

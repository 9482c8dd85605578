/*
 * Checks the limits of two culling tests: a box exactly as large as the minimum screen size fails
 * the size test, while a box that just touches a plane still passes.
 */
#include "render/optimize/culling/CPUCullingUtility.h"

#include <gtest/gtest.h>

namespace client {
namespace {

TEST(CPUCullingUtilityTest, TheLimitsBelongToTheSideThatScriptsRelyOn) {
    const Vector3 camera(0, 2, 0);
    // At an angle of 90 degrees, half the height of the view equals the distance.
    const float size = CPUCullingUtility::CalcEvaluteSize(camera, 90, {0, 2, 10}, {1, 2.5f, 0.5f});
    // The half extent of 2.5 at a distance of 10 gives 2.5 / 10 = 0.25.
    EXPECT_FLOAT_EQ(size, 0.25f);
    EXPECT_FALSE(CPUCullingUtility::SizeTestInEvalute(camera, 90, {0, 2, 10}, {1, 2.5f, 0.5f}, size));
    EXPECT_TRUE(CPUCullingUtility::SizeTestInEvalute(camera, 90, {0, 2, 10}, {1, 2.5f, 0.5f}, size - 0.001f));
    EXPECT_TRUE(CPUCullingUtility::SizeTestInEvalute(camera, 90, camera, {1, 1, 1}, 1e9f));

    FrustumPlanes box;
    for (int axis = 0; axis < 3; ++axis) {
        box[axis * 2].normal[axis] = 1;
        box[axis * 2 + 1].normal[axis] = -1;
        box[axis * 2].distance = box[axis * 2 + 1].distance = 8;
    }
    // The nearer side is at 10 - 2 = 8, exactly on the plane. From 10.5 it is at 8.5, outside.
    EXPECT_TRUE(CPUCullingUtility::TestPlanesAABB(box, {10, 0, 0}, {2, 1, 1}));    // only touches
    EXPECT_FALSE(CPUCullingUtility::TestPlanesAABB(box, {10.5f, 0, 0}, {2, 1, 1}));
}

}    // namespace
}    // namespace client

#pragma once

#include "assets/pools/PoolsTest.h"
#include "assets/pools/attach/MeshAttach.h"
#include "assets/pools/attach/SceneObjectAttach.h"

namespace client {

/// Components that fetch assets: the pools with the frame of the render engine, and numbers for assets and names.
class AttachTest : public PoolsTest {
protected:
    AttachTest();
    ~AttachTest() override;

    /// The number of an asset, which need not be published.
    int NumberOf(const std::string& bundle, const std::string& asset);
    /// The number of a text.
    int NumberOf(const std::string& text);

    /// One frame, which takes this long.
    static void Wait(double seconds);
    static void Pass(int count = 1) {
        while (count-- > 0) Wait(0.01);
    }
    /// Whether the mesh pool still holds anything when memory is short and all may go.
    static bool IsAnyMeshHeld();

private:
    std::string assets;
};

}    // namespace client

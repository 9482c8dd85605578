#pragma once

#include "assets/pools/attach/MeshAttach.h"
#include "assets/pools/attach/SceneObjectAttach.h"
#include "support/PoolsFixture.h"

namespace client {

/// For components that load assets. Adds the frame of the render engine, and string ids for assets and names.
class AttachFixture : public PoolsFixture {
protected:
    AttachFixture();
    ~AttachFixture() override;

    /// The string id of an asset's GUID. The asset need not be published.
    int NumberOf(const std::string& bundle, const std::string& asset);
    /// The string id of a text.
    int NumberOf(const std::string& text);

    /// Runs one frame of this length.
    static void Wait(double seconds);
    static void Pass(int count = 1) {
        while (count-- > 0) Wait(0.01);
    }
    /// Whether the mesh pool still holds a mesh after memory has been short for long enough to unload all unused ones.
    static bool IsAnyMeshHeld();

private:
    std::string assets;
};

}    // namespace client

#pragma once

#include "engine/graphics/device/Device.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/graphics/shading/Material.h"

namespace engine {

/// Sets program, state, properties and mesh on the device, and draws. Call `Prepare` once, then draw as often as you like while
/// only the matrix changes.
class Painter {
public:
    struct Surface {
        Mesh* mesh = nullptr;
        int part = 0;
        Material* material = nullptr;
        int pass = 0;
        const PropertySheet* block = nullptr;
        const PropertySheet* object = nullptr;    // what the engine sets for the object: its lightmap, its lights
        std::uint32_t extraBits = 0;              // added to the bits of the shader variant
        StateOverride state;
        bool isMirrored = false;    // the matrix mirrors it
        bool isSkin = false;        // bones move its vertices
        bool canWait = false;       // may be left out while its program is new, as the next frame draws it again
    };

    /// False if the surface can't be drawn.
    bool Prepare(const Surface& surface);
    void Draw(const Matrix4& matrix, int bones = -1);
    void DrawInstanced(std::span<const Matrix4> matrices);
    /// Draws the surface's pass, or all passes for -1: once with the first matrix, or instanced with all of them.
    void DrawPasses(Surface surface, std::span<const Matrix4> matrices, bool isInstanced, int bones = -1);

    static Graphics::FrameFigures figures;

private:
    ShaderProgram* program = nullptr;
    GpuMesh* mesh = nullptr;
    Mesh::Part part;
};

}    // namespace engine

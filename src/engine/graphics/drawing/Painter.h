#pragma once

#include "engine/graphics/device/Device.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/graphics/shading/Material.h"

namespace engine {

/// Brings program, state, properties and mesh to the device, and draws. `Prepare` once, then draw as often as nothing but
/// the matrix changes.
class Painter {
public:
    struct Surface {
        Mesh* mesh = nullptr;
        int part = 0;
        Material* material = nullptr;
        int pass = 0;
        const PropertySheet* block = nullptr;
        const PropertySheet* object = nullptr;    // what the engine knows of the object: its lightmap, its lights
        std::uint32_t extraBits = 0;              // of the shader's variant
        StateOverride state;
        bool isMirrored = false;    // by the matrix
        bool isSkin = false;        // bones bend it
        bool canWait = false;       // for a new program, as the next frame draws it again
    };

    /// False when it can't be drawn.
    bool Prepare(const Surface& surface);
    void Draw(const Matrix4& matrix, int bones = -1);
    void DrawInstanced(std::span<const Matrix4> matrices);
    /// The surface's pass, or all of its material for -1, with the first matrix or a copy for each.
    void DrawPasses(Surface surface, std::span<const Matrix4> matrices, bool isInstanced, int bones = -1);

    static Graphics::FrameFigures figures;

private:
    ShaderProgram* program = nullptr;
    GpuMesh* mesh = nullptr;
    Mesh::Part part;
};

}    // namespace engine

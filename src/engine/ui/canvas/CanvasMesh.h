#pragma once

#include "engine/graphics/resources/Mesh.h"
#include "engine/ui/canvas/MeshBuilder.h"

namespace engine {

/// Combines the meshes of a canvas's graphics into one, with a part for each draw call.
class CanvasMesh {
public:
    /// The mesh of a graphic, and how it is added.
    struct Piece {
        const MeshBuilder& mesh;
        Matrix4 toCanvas;
        Color tint;
        const Rectangle* clip;    // cuts off everything outside; null: nothing
    };

    void Clear();
    /// Returns the range of the graphic, which is at least as large as `room`, so that later changes fit.
    MeshRange Append(const Piece& piece, const MeshRange& room);
    /// Overwrites the range of a changed graphic; null leaves it empty. Returns false if the graphic has grown too large for
    /// it.
    bool Replace(const MeshRange& place, const Piece* piece);
    /// Combines everything that was appended since the last part into a new one. Returns false if that is nothing.
    bool EndPart();
    Mesh* GetMesh() const { return mesh.Get(); }

private:
    void AppendVertices(const Piece& piece);
    void Clip(std::size_t first, std::size_t firstIndex, const Rectangle& clip);

    Ref<Mesh> mesh;
    int partStart = 0;
};

}    // namespace engine

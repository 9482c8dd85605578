#pragma once

#include "engine/graphics/resources/Mesh.h"
#include "engine/ui/canvas/MeshBuilder.h"

namespace engine {

/// Gathers the meshes of a canvas's graphics into one, with a part for each draw.
class CanvasMesh {
public:
    /// How a graphic goes into it.
    struct Piece {
        const MeshBuilder& mesh;
        Matrix4 toCanvas;
        Color tint;
        const Rectangle* clip;    // cuts off what lies outside; null for none
    };

    void Clear();
    /// Answers where it went. It gets at least as much room as `room` has, for later changes.
    MeshRange Append(const Piece& piece, const MeshRange& room);
    /// Writes a changed graphic where it was, null for nothing; false when it has grown too large for that.
    bool Replace(const MeshRange& place, const Piece* piece);
    /// What was appended since the last part becomes one; false when that is nothing.
    bool EndPart();
    Mesh* GetMesh() const { return mesh.Get(); }

private:
    void AppendVertices(const Piece& piece);
    void Clip(std::size_t first, std::size_t firstIndex, const Rectangle& clip);

    Ref<Mesh> mesh;
    int partStart = 0;
};

}    // namespace engine

#pragma once

#include <array>
#include <span>
#include <vector>

#include "engine/base/Color.h"
#include "engine/base/Maths.h"

namespace engine {

/// A vertex of a UI mesh, with all data that shaders may need.
struct UIVertex {
    Vector3 position{0.0f};
    Color32 color;
    Vector4 uv0{0.0f}, uv1{0.0f}, uv2{0.0f}, uv3{0.0f};    // canvases only pass x and y on
    Vector3 normal{0, 0, -1};
    Vector4 tangent{1, 0, 0, -1};
};
/// Gives a vertex another colour. With `useGraphicAlpha` its old transparency is applied, too.
void Paint(UIVertex& vertex, const Color& color, bool useGraphicAlpha);

/// The data that most vertices need.
struct SimpleUIVertex {
    Vector3 position{0.0f};
    Color32 color;
    Vector4 uv0{0.0f}, uv1{0.0f};
};

/// The mesh of one graphic while it is filled and changed.
///     mesh.AddQuad({0, 0, 10, 20}, color, {0, 0, 1, 1});    // bottom left, top left, top right, bottom right
/// Streams that are never written stay empty and cost nothing.
class MeshBuilder {
public:
    std::vector<Vector3> positions;
    std::vector<Color32> colors;
    std::array<std::vector<Vector4>, 4> uvs;
    std::vector<Vector3> normals;
    std::vector<Vector4> tangents;
    std::vector<std::uint32_t> indices;

    void Clear();
    int GetVertexCount() const { return static_cast<int>(positions.size()); }
    bool IsEmpty() const { return positions.empty(); }

    UIVertex GetVertex(int index) const;
    void SetVertex(int index, const UIVertex& vertex);
    void AddVertex(const UIVertex& vertex);
    void AddVertex(Vector3 position, Color32 color, Vector2 uv);
    void AddTriangle(int a, int b, int c);

    /// Adds two triangles between four corners, which are in order around the quad.
    void AddQuad(const std::array<UIVertex, 4>& corners);
    void AddQuad(const Rectangle& place, Color32 color, const Rectangle& uv);
    // These write position, colour and the first two uvs, and no other stream: for meshes that hold nothing else.
    void AddSimpleUIVertexQuadPosColorUV01(std::span<const SimpleUIVertex, 4> corners);
    void AddUIVertexQuadPosColorUV01(std::span<const UIVertex, 4> corners);

    /// Converts to a list with three vertices for each triangle, and back.
    void GetTriangles(std::vector<UIVertex>& triangles) const;
    void SetTriangles(std::span<const UIVertex> triangles);

private:
    template <class Vertex>
    void AddPlainQuad(std::span<const Vertex, 4> corners);
    void AddQuadIndices(int first);
};

}    // namespace engine

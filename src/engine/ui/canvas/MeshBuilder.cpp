/*
 * Stores the vertices of a mesh as separate streams. `positions` decides how many vertices there
 * are; the other streams may be empty or shorter, and a missing entry stands for the value in
 * `plainVertex`. Writing and reading go through `Write` and `Read`, which keep to that rule
 * together.
 */
#include "engine/ui/canvas/MeshBuilder.h"

namespace engine {
namespace {

// `Write` skips these values and `Read` returns them, so both must use the same ones.
const UIVertex plainVertex;

// A stream is created with its first value that differs from the usual one.
template <class T>
void Write(std::vector<T>& stream, std::size_t index, std::size_t count, const T& value, const T& usual) {
    if (stream.empty() && value == usual) return;
    // If the first coloured vertex is number 3 of 4, the stream grows to 4 entries, of which 0 to
    // 2 get the usual value. From then on usual values are stored, too, since they may replace
    // others.
    if (stream.size() < count) stream.resize(count, usual);
    stream[index] = value;
}

template <class T>
const T& Read(const std::vector<T>& stream, std::size_t index, const T& usual) {
    return index < stream.size() ? stream[index] : usual;
}

}    // namespace

void Paint(UIVertex& vertex, const Color& color, bool useGraphicAlpha) {
    // Read before the colour is overwritten. A new alpha of 128 over an old one of 128 gives 128 *
    // 128 / 255 = 64.
    const int oldAlpha = vertex.color.a;
    vertex.color = color;
    if (useGraphicAlpha) vertex.color.a = static_cast<std::uint8_t>(vertex.color.a * oldAlpha / 255);
}

void MeshBuilder::Clear() {
    positions.clear();
    colors.clear();
    for (auto& uv : uvs) uv.clear();
    normals.clear();
    tangents.clear();
    indices.clear();
}

UIVertex MeshBuilder::GetVertex(int index) const {
    const std::size_t i = static_cast<std::size_t>(index);
    return {positions.at(i),
            Read(colors, i, plainVertex.color),
            Read(uvs[0], i, plainVertex.uv0),
            Read(uvs[1], i, plainVertex.uv1),
            Read(uvs[2], i, plainVertex.uv2),
            Read(uvs[3], i, plainVertex.uv3),
            Read(normals, i, plainVertex.normal),
            Read(tangents, i, plainVertex.tangent)};
}

void MeshBuilder::SetVertex(int index, const UIVertex& vertex) {
    const std::size_t i = static_cast<std::size_t>(index), count = positions.size();
    // `at` throws for a bad index before any stream is touched. `Write` does not check the index
    // itself.
    positions.at(i) = vertex.position;
    Write(colors, i, count, vertex.color, plainVertex.color);
    Write(uvs[0], i, count, vertex.uv0, plainVertex.uv0);
    Write(uvs[1], i, count, vertex.uv1, plainVertex.uv1);
    Write(uvs[2], i, count, vertex.uv2, plainVertex.uv2);
    Write(uvs[3], i, count, vertex.uv3, plainVertex.uv3);
    Write(normals, i, count, vertex.normal, plainVertex.normal);
    Write(tangents, i, count, vertex.tangent, plainVertex.tangent);
}

void MeshBuilder::AddVertex(const UIVertex& vertex) {
    // The position goes in first, because `SetVertex` takes the size of the streams from
    // `positions`.
    positions.push_back(vertex.position);
    SetVertex(GetVertexCount() - 1, vertex);
}

void MeshBuilder::AddVertex(Vector3 position, Color32 color, Vector2 uv) {
    UIVertex vertex;
    vertex.position = position;
    vertex.color = color;
    vertex.uv0 = {uv, 0, 0};
    AddVertex(vertex);
}

void MeshBuilder::AddTriangle(int a, int b, int c) {
    indices.insert(indices.end(), {static_cast<std::uint32_t>(a), static_cast<std::uint32_t>(b), static_cast<std::uint32_t>(c)});
}

// For `first` = 4 the triangles are 4, 5, 6 and 6, 7, 4, which share the diagonal between the
// first and the third corner.
void MeshBuilder::AddQuadIndices(int first) {
    AddTriangle(first, first + 1, first + 2);
    AddTriangle(first + 2, first + 3, first);
}

void MeshBuilder::AddQuad(const std::array<UIVertex, 4>& corners) {
    const int first = GetVertexCount();
    for (const UIVertex& corner : corners) AddVertex(corner);
    AddQuadIndices(first);
}

void MeshBuilder::AddQuad(const Rectangle& place, Color32 color, const Rectangle& uv) {
    const std::array<SimpleUIVertex, 4> corners{{{{place.x, place.y, 0}, color, {uv.x, uv.y, 0, 0}},
                                                 {{place.x, place.Top(), 0}, color, {uv.x, uv.Top(), 0, 0}},
                                                 {{place.Right(), place.Top(), 0}, color, {uv.Right(), uv.Top(), 0, 0}},
                                                 {{place.Right(), place.y, 0}, color, {uv.Right(), uv.y, 0, 0}}}};
    AddPlainQuad(std::span<const SimpleUIVertex, 4>(corners));
}

void MeshBuilder::AddSimpleUIVertexQuadPosColorUV01(std::span<const SimpleUIVertex, 4> corners) { AddPlainQuad(corners); }
void MeshBuilder::AddUIVertexQuadPosColorUV01(std::span<const UIVertex, 4> corners) { AddPlainQuad(corners); }

// Serves both vertex types, as it touches only the members they have in common. Normals, tangents
// and the last two uvs are not extended, so these vertices read as usual there.
template <class Vertex>
void MeshBuilder::AddPlainQuad(std::span<const Vertex, 4> corners) {
    const int first = GetVertexCount();
    for (const Vertex& corner : corners) {
        positions.push_back(corner.position);
        const std::size_t i = positions.size() - 1, count = positions.size();
        Write(colors, i, count, corner.color, plainVertex.color);
        Write(uvs[0], i, count, corner.uv0, plainVertex.uv0);
        Write(uvs[1], i, count, corner.uv1, plainVertex.uv1);
    }
    AddQuadIndices(first);
}

// Shared vertices are repeated: a quad with 4 vertices and 6 indices becomes 6 entries.
void MeshBuilder::GetTriangles(std::vector<UIVertex>& triangles) const {
    triangles.clear();
    triangles.reserve(indices.size());
    for (const std::uint32_t index : indices) triangles.push_back(GetVertex(static_cast<int>(index)));
}

void MeshBuilder::SetTriangles(std::span<const UIVertex> triangles) {
    Clear();
    for (const UIVertex& vertex : triangles) {
        // Taken before the vertex is added, so it is the number of that vertex. The indices simply
        // count up, and corners that were shared before stay separate.
        indices.push_back(static_cast<std::uint32_t>(positions.size()));
        AddVertex(vertex);
    }
}

}    // namespace engine

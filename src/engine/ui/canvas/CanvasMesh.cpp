/*
 * Joins the meshes of many graphics into one, with positions in canvas space and cut to their clip
 * rectangles. `Clear` comes first because it creates the mesh; then `Append` adds graphics and
 * `EndPart` closes a run of them. `Replace` later rewrites one graphic inside the range that
 * `Append` returned. Both build the graphic at the end of the mesh, where `Clip` can add vertices
 * without moving others. Throughout, a vertex stream is either empty or as long as the positions.
 */
#include "engine/ui/canvas/CanvasMesh.h"

#include <algorithm>

#include "engine/base/ListPool.h"

namespace engine {
namespace {

template <class Visit>
void ForEachStream(Mesh& mesh, Visit visit) {
    visit(mesh.positions);
    visit(mesh.colors);
    for (auto& uvs : mesh.uvs) visit(uvs);
    visit(mesh.normals);
    visit(mesh.tangents);
}

/// Resizes all streams that are in use.
void Resize(Mesh& mesh, std::size_t count) {
    ForEachStream(mesh, [&](auto& stream) {
        if (!stream.empty()) stream.resize(count);
    });
}

/// Appends the vertices of one stream. If the graphic lacks the stream, they get the usual value. A stream that all graphics
/// lack stays empty.
template <class To, class From, class Convert>
void AppendStream(std::vector<To>& to, const std::vector<From>& from, std::size_t first, std::size_t count, const To& usual,
                  Convert convert) {
    if (to.empty() && from.empty()) return;
    // Fills in the vertices of earlier graphics that lacked the stream. If 8 vertices have no
    // normals and a graphic with 4 brings some, 0 to 7 get the usual value and 8 to 11 are then
    // overwritten.
    to.resize(first, usual);
    to.resize(first + count, usual);
    std::transform(from.begin(), from.end(), to.begin() + static_cast<std::ptrdiff_t>(first), convert);
}

template <class T>
void AppendBetween(std::vector<T>& stream, std::size_t a, std::size_t b, float part) {
    if (stream.empty()) return;
    const T value = stream[a] + (stream[b] - stream[a]) * part;
    stream.push_back(value);
}

/// Adds a vertex between two others.
std::uint32_t AddBetween(Mesh& mesh, std::uint32_t a, std::uint32_t b, float part) {
    // Each stream in use must grow by one here, or later vertices would read the values of their
    // neighbours.
    AppendBetween(mesh.positions, a, b, part);
    AppendBetween(mesh.normals, a, b, part);
    AppendBetween(mesh.tangents, a, b, part);
    for (auto& uv : mesh.uvs) AppendBetween(uv, a, b, part);
    if (!mesh.colors.empty()) mesh.colors.push_back(Color::Mix(mesh.colors[a].ToColor(), mesh.colors[b].ToColor(), part));
    return static_cast<std::uint32_t>(mesh.positions.size()) - 1;
}

}    // namespace

void CanvasMesh::Clear() {
    if (!mesh) mesh = MakeAsset<Mesh>();
    mesh->Clear();
    partStart = 0;
}

bool CanvasMesh::EndPart() {
    const int end = static_cast<int>(mesh->indices.size());
    // Without new indices there is no part, and the caller learns that nothing is to be drawn.
    if (end == partStart) return false;
    mesh->parts.push_back({partStart, end - partStart});
    partStart = end;
    return true;
}

MeshRange CanvasMesh::Append(const Piece& piece, const MeshRange& room) {
    const std::size_t first = mesh->positions.size(), firstIndex = mesh->indices.size();
    AppendVertices(piece);
    if (piece.clip) Clip(first, firstIndex, *piece.clip);
    // The range is the larger of what is needed and `room`. A graphic with 4 vertices and 6
    // indices and room for 8 and 12 gets 8 and 12, so it can grow later without moving others.
    const MeshRange range{static_cast<int>(first), std::max(static_cast<int>(mesh->positions.size() - first), room.vertexCount),
                          static_cast<int>(firstIndex),
                          std::max(static_cast<int>(mesh->indices.size() - firstIndex), room.indexCount)};
    Resize(*mesh, first + range.vertexCount);
    mesh->indices.resize(firstIndex + range.indexCount, static_cast<std::uint32_t>(first));    // triangles without a size
    return range;
}

bool CanvasMesh::Replace(const MeshRange& place, const Piece* piece) {
    // Appended at the end, like a new graphic, and then moved to its range.
    const std::size_t end = mesh->positions.size(), endIndex = mesh->indices.size();
    // Null appends nothing, which always fits, so the whole range becomes triangles without a size
    // and the graphic disappears.
    if (piece) {
        AppendVertices(*piece);
        if (piece->clip) Clip(end, endIndex, *piece->clip);
    }
    // Both counts must fit. Otherwise the old range stays untouched and false is returned.
    const bool fits = mesh->positions.size() - end <= static_cast<std::size_t>(place.vertexCount) &&
                      mesh->indices.size() - endIndex <= static_cast<std::size_t>(place.indexCount);
    if (fits) {
        ForEachStream(*mesh, [&](auto& stream) {
            if (!stream.empty()) std::copy(stream.begin() + end, stream.end(), stream.begin() + place.firstVertex);
        });
        auto target = mesh->indices.begin() + place.firstIndex;
        const auto targetEnd = target + place.indexCount;
        // The indices still point to the end of the mesh. With `end` 100 and `firstVertex` 20,
        // index 102 becomes 22.
        for (std::size_t i = endIndex; i < mesh->indices.size(); ++i)
            *target++ = mesh->indices[i] - static_cast<std::uint32_t>(end) + place.firstVertex;
        // Overwrites what is left of a longer predecessor, whose triangles would otherwise still
        // be drawn. Its spare vertices can stay, as no index refers to them.
        std::fill(target, targetEnd, place.firstVertex);
        mesh->MarkRangeChanged(place);
    }
    // The temporary copy goes in either case, so the mesh keeps its length and other ranges stay
    // valid.
    Resize(*mesh, end);
    mesh->indices.resize(endIndex);
    return fits;
}

void CanvasMesh::AppendVertices(const Piece& piece) {
    const MeshBuilder& graphic = piece.mesh;
    const Matrix4& toCanvas = piece.toCanvas;
    const std::size_t first = mesh->positions.size(), count = graphic.positions.size();
    AppendStream(mesh->positions, graphic.positions, first, count, Vector3(0.0f),
                 [&](const Vector3& position) { return Vector3(toCanvas * Vector4(position, 1)); });
    mesh->colors.insert(mesh->colors.end(), graphic.colors.begin(), graphic.colors.end());
    // Unlike the other streams, colors are present for every vertex; missing ones get the default
    // value.
    mesh->colors.resize(first + count);
    if (piece.tint != white)
        for (std::size_t i = first; i < first + count; ++i) mesh->colors[i] = mesh->colors[i].ToColor() * piece.tint;
    for (std::size_t i = 0; i < graphic.uvs.size(); ++i)
        AppendStream(mesh->uvs[i], graphic.uvs[i], first, count, Vector2(0.0f), [](const Vector4& uv) { return Vector2(uv); });
    // Leaves out the translation, which must not affect directions. The scale stays in, so normals
    // may change length.
    const glm::mat3 turn(toCanvas);
    AppendStream(mesh->normals, graphic.normals, first, count, Vector3(0, 0, -1),
                 [&](const Vector3& normal) { return turn * normal; });
    // Tangents don't turn with the graphic: canvases have no lighting, and effects store directions in the texture in them.
    AppendStream(mesh->tangents, graphic.tangents, first, count, Vector4(1, 0, 0, -1),
                 [](const Vector4& tangent) { return tangent; });
    for (const std::uint32_t index : graphic.indices) mesh->indices.push_back(index + static_cast<std::uint32_t>(first));
}

// Works on everything from `first` and `firstIndex` to the end, so the graphic must be the last
// one in the mesh. Vertices outside stay in the streams, but no triangle uses them.
void CanvasMesh::Clip(std::size_t first, std::size_t firstIndex, const Rectangle& clip) {
    const auto isInside = [&](const Vector3& point) {
        return point.x >= clip.x && point.x <= clip.Right() && point.y >= clip.y && point.y <= clip.Top();
    };
    if (std::all_of(mesh->positions.begin() + static_cast<std::ptrdiff_t>(first), mesh->positions.end(), isInside)) return;
    const float sides[4] = {clip.x, clip.Right(), clip.y, clip.Top()};
    // How far inside of one side a point is. The sides are left, right, bottom and top.
    const auto depth = [&](std::uint32_t index, int side) {
        const float value = side < 2 ? mesh->positions[index].x : mesh->positions[index].y;
        // Positive is inside, zero on the edge. For a right side at 100, x = 80 gives 20 and x =
        // 130 gives -30.
        return side % 2 == 0 ? value - sides[side] : sides[side] - value;
    };
    using Indices = ListPool<std::uint32_t>;
    auto whole = Indices::Get(), polygon = Indices::Get(), cut = Indices::Get();
    // A copy, because the triangles that remain are written over the old indices.
    whole.assign(mesh->indices.begin() + static_cast<std::ptrdiff_t>(firstIndex), mesh->indices.end());
    mesh->indices.resize(firstIndex);
    for (std::size_t i = 0; i + 2 < whole.size(); i += 3) {
        polygon.assign(whole.begin() + static_cast<std::ptrdiff_t>(i), whole.begin() + static_cast<std::ptrdiff_t>(i) + 3);
        // Each side cuts what the previous one left, and can add one corner, so a triangle ends
        // with at most seven.
        for (int side = 0; side < 4 && !polygon.empty(); ++side) {
            cut.clear();
            for (std::size_t j = 0; j < polygon.size(); ++j) {
                const std::uint32_t from = polygon[j], to = polygon[(j + 1) % polygon.size()];
                const float a = depth(from, side), b = depth(to, side);
                if (a >= 0) cut.push_back(from);
                // The edge crosses the side. Depths 20 and -30 give 20 / 50 = 0.4, which from x =
                // 80 to 130 is exactly 100. The signs differ, so the divisor is never zero.
                if ((a < 0) != (b < 0)) cut.push_back(AddBetween(*mesh, from, to, a / (a - b)));
            }
            polygon.swap(cut);
        }
        // The polygon is convex, so a fan from its first corner covers it: five corners give three
        // triangles, and fewer than three give none.
        for (std::size_t j = 2; j < polygon.size(); ++j)
            mesh->indices.insert(mesh->indices.end(), {polygon[0], polygon[j - 1], polygon[j]});
    }
}

}    // namespace engine

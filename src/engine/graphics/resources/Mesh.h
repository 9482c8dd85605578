#pragma once

#include <array>
#include <memory>
#include <span>
#include <vector>

#include "engine/base/Color.h"
#include "engine/object/ValueType.h"

namespace engine {

class GpuMesh;

enum class PrimitiveShape { Sphere, Capsule, Cylinder, Cube, Plane, Quad };
enum class MeshTopology { Triangles, Lines, LineStrip, Points };

/// A range of the vertices and of the indices of a mesh.
struct MeshRange {
    int firstVertex = 0, vertexCount = 0, firstIndex = 0, indexCount = 0;
};

/// Vertices and the triangles, lines or points that they form. A triangle is visible from the side on which its corners run
/// clockwise.
///     mesh->Clear();
///     mesh->positions = ...; mesh->colors = ...; mesh->SetIndices(indices);
///     mesh->MarkChanged();
/// Write to the lists directly, then call `MarkChanged`. Each list of vertex data is empty or as long as `positions`; one of
/// another length is ignored. `Clear` keeps their capacity, so a mesh that is filled in every frame allocates nothing.
class Mesh final : public Object {
public:
    static void Describe();

    Mesh();
    ~Mesh() override;

    // Created once, and shared. All are centred on the origin.
    static Ref<Mesh> Cube();          // 1 x 1 x 1
    static Ref<Mesh> Sphere();        // radius 0.5
    static Ref<Mesh> Plane();         // 10 x 10, facing up
    static Ref<Mesh> Quad();          // 1 x 1, facing back along z
    static Ref<Mesh> Cylinder();      // radius 0.5, height 2
    static Ref<Mesh> Capsule();       // radius 0.5, height 2
    static Ref<Mesh> FullScreen();    // -1 to 1 in clip space
    static Ref<Mesh> Of(PrimitiveShape shape);

    std::vector<Vector3> positions, normals;
    std::vector<Vector4> tangents;    // w is the sign of the bitangent
    std::vector<Color32> colors;
    std::vector<Color> wideColors;    // used instead of `colors` for values beyond 0 to 1
    std::array<std::vector<Vector2>, 4> uvs;
    std::array<std::vector<Vector4>, 4> wideUvs;    // used instead of the same entry of `uvs`, with four numbers for each vertex
    std::vector<std::uint32_t> indices;

    struct Part {
        int first = 0, count = 0;    // in `indices`
        MeshTopology topology = MeshTopology::Triangles;
        friend bool operator==(const Part&, const Part&) = default;
    };
    std::vector<Part> parts;    // the sub-meshes, one for each material
    Bounds bounds;

    /// For skinned meshes: up to four bones for each vertex. `bindPoses` has a matrix from the mesh to each bone at rest.
    struct BoneWeight {
        std::array<std::uint16_t, 4> bones{};
        std::array<float, 4> weights{};
    };
    std::vector<BoneWeight> boneWeights;
    std::vector<Matrix4> bindPoses;

    bool isReadable = true;    // otherwise the lists are emptied after the upload

    void Clear();
    /// Replaces the indices; all of them form one part.
    void SetIndices(std::span<const std::uint32_t> newIndices, MeshTopology topology = MeshTopology::Triangles);
    /// Call it after changes. It updates the bounds unless you have set them yourself and pass false.
    void MarkChanged(bool findsBounds = true);
    /// Cheaper: for when only this range has changed, and all lists are as long as before.
    void MarkRangeChanged(const MeshRange& range);
    void FindBounds();
    void FindNormals();
    void FindTangents();    // from normals and the first texture coordinates

    // These also work after the lists have been emptied.
    int GetVertexCount() const;
    int GetAttributeCount() const;
    int GetIndexCount(int part) const;
    std::size_t GetMemorySize() const;

    /// Converts all lists to the bytes that content stores, and back. If the bytes are damaged, `Decode` clears the mesh and
    /// returns false.
    std::string Encode() const;
    bool Decode(std::string_view bytes);

    /// For drawing code: the mesh on the GPU, with all changes uploaded.
    GpuMesh& GetGpu() { return isChanged || !IsSent() ? Send() : *gpu; }
    /// A part, limited to the indices that have been uploaded.
    Part GetSentPart(int part) const;

    void OnLoaded() override;
    void OnDestroyed() override;

private:
    template <class Visit>
    void ForEachStream(Visit visit) const;
    bool IsSent() const;
    GpuMesh& Send();
    void ReplaceBadIndices(int first, int count);

    Bytes geometry;    // used only between reading and `OnLoaded`
    std::unique_ptr<GpuMesh> gpu;
    bool isChanged = true;
    std::vector<MeshRange> changedRanges;    // empty if everything has changed
    int sentVertexCount = 0, sentAttributeCount = 0, sentIndexCount = 0;
};

}    // namespace engine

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

/// Some neighbours in the lists of a mesh.
struct MeshRange {
    int firstVertex = 0, vertexCount = 0, firstIndex = 0, indexCount = 0;
};

/// Vertices and what they form. A triangle is seen from the side on which its corners go clockwise.
///     mesh->Clear();
///     mesh->positions = ...; mesh->colors = ...; mesh->SetIndices(indices);
///     mesh->MarkChanged();
/// The lists are open: fill them as you like, then say so. Each is empty or as long as `positions`; one of another
/// length is ignored. They keep their room over `Clear`, so a mesh that is filled every frame allocates nothing.
class Mesh final : public Object {
public:
    static void Describe();

    Mesh();
    ~Mesh() override;

    // Built once, and shared by all.
    static Ref<Mesh> Cube();          // 1 x 1 x 1 around the origin, as all of these
    static Ref<Mesh> Sphere();        // radius 0.5
    static Ref<Mesh> Plane();         // 10 x 10, looking up
    static Ref<Mesh> Quad();          // 1 x 1, looking back along z
    static Ref<Mesh> Cylinder();      // radius 0.5, height 2
    static Ref<Mesh> Capsule();       // radius 0.5, height 2
    static Ref<Mesh> FullScreen();    // -1 to 1 in clip space
    static Ref<Mesh> Of(PrimitiveShape shape);

    std::vector<Vector3> positions, normals;
    std::vector<Vector4> tangents;    // w is the sign of the bitangent
    std::vector<Color32> colors;
    std::vector<Color> wideColors;    // instead of `colors`, beyond 0 to 1
    std::array<std::vector<Vector2>, 4> uvs;
    std::array<std::vector<Vector4>, 4> wideUvs;    // instead of the same one of `uvs`, with four numbers a vertex
    std::vector<std::uint32_t> indices;

    struct Part {
        int first = 0, count = 0;    // in `indices`
        MeshTopology topology = MeshTopology::Triangles;
        friend bool operator==(const Part&, const Part&) = default;
    };
    std::vector<Part> parts;    // the sub-meshes, one for each material
    Bounds bounds;

    /// For skins: up to four bones a vertex, and where each bone stood when the mesh was made.
    struct BoneWeight {
        std::array<std::uint16_t, 4> bones{};
        std::array<float, 4> weights{};
    };
    std::vector<BoneWeight> boneWeights;
    std::vector<Matrix4> bindPoses;

    bool isReadable = true;    // otherwise the lists are emptied once they were sent

    void Clear();
    /// One part with these indices.
    void SetIndices(std::span<const std::uint32_t> newIndices, MeshTopology topology = MeshTopology::Triangles);
    /// Call it after changes; the bounds are found anew unless you set them yourself.
    void MarkChanged(bool findsBounds = true);
    /// Cheaper, when no more than that has changed and all lists are as long as before.
    void MarkRangeChanged(const MeshRange& range);
    void FindBounds();
    void FindNormals();
    void FindTangents();    // from normals and the first texture coordinates

    // Facts that stay when the lists have been emptied.
    int GetVertexCount() const;
    int GetAttributeCount() const;
    int GetIndexCount(int part) const;
    std::size_t GetMemorySize() const;

    /// All lists as one block, as content holds them, and back; empty and false when the bytes are none.
    std::string Encode() const;
    bool Decode(std::string_view bytes);

    /// For those who draw: the mesh on the GPU, with all changes sent.
    GpuMesh& GetGpu() { return isChanged || !IsSent() ? Send() : *gpu; }
    /// The indices of a part, as far as they were sent.
    Part GetSentPart(int part) const;

    void OnLoaded() override;
    void OnDestroyed() override;

private:
    template <class Visit>
    void ForEachStream(Visit visit) const;
    bool IsSent() const;
    GpuMesh& Send();
    void ReplaceBadIndices(int first, int count);

    Bytes geometry;    // between reading and OnLoaded
    std::unique_ptr<GpuMesh> gpu;
    bool isChanged = true;
    std::vector<MeshRange> changedRanges;    // empty when all is changed
    int sentVertexCount = 0, sentAttributeCount = 0, sentIndexCount = 0;
};

}    // namespace engine

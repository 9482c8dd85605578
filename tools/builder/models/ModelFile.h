#pragma once

#include <set>

#include "Content.h"
#include "engine/animation/Avatar.h"
#include "engine/graphics/resources/Mesh.h"

namespace tinygltf {
class Model;
struct Primitive;
}    // namespace tinygltf

namespace builder {

/// Returns an element of one of the file's lists. Throws if the file refers to an element that does not exist.
template <class T>
const T& At(const std::vector<T>& list, int place, const char* name) {
    if (place < 0 || place >= static_cast<int>(list.size()))
        throw ContentError(std::string(name) + "[" + std::to_string(place) + "] does not exist");
    return list[place];
}

/// A glTF file in the axes of the game: left-handed, z forward, and the corners of a face clockwise. All data of the file is
/// read here; `ModelContent` and `ModelClips` turn it into assets. Nodes are identified by their numbers.
class ModelFile {
public:
    /// The file of the model "tree": tree.gltf or tree.glb, in small letters or capitals.
    static std::optional<Path> Find(const Path& folder, const std::string& name);

    explicit ModelFile(const Path& file);
    ~ModelFile();

    /// Merges the geometry of all nodes into one mesh for each material name. For objects without moving parts.
    std::map<std::string, engine::Ref<engine::Mesh>> Merge() const;

    const Path& GetPath() const { return file; }
    const tinygltf::Model& GetModel() const { return *model; }
    /// The files that have its geometry, relative to its folder.
    std::vector<std::string> ListBuffers() const;
    /// The name of the file that a URI in the model means. Each code like "%E6" stands for a byte.
    static std::string DecodeUri(const std::string& uri);

    /// The top nodes of the file's default scene. The nodes below them always form trees.
    const std::vector<int>& GetTopNodes() const { return topNodes; }
    /// The name in the file. It is changed if it is empty, has a reserved character, or equals the name of a sibling.
    const std::string& NameOf(int node) const { return names.at(node); }
    /// The path from the root of the model: "hips/spine/head".
    std::string PathOf(int node) const;
    engine::BonePose PoseOf(int node) const;

    // Reads a table of the file, with one number in each column: positions have three. The values are in the axes of the file.
    using Rows = std::vector<std::array<float, 16>>;
    Rows ReadRows(int accessor) const;
    static engine::Vector3 Mirrored(engine::Vector3 vector) { return {-vector.x, vector.y, vector.z}; }
    static engine::Quaternion Mirrored(engine::Quaternion turn) { return {turn.w, turn.x, -turn.y, -turn.z}; }
    static engine::Matrix4 Mirrored(const engine::Matrix4& matrix);

    /// Adds a part to the mesh, transformed by `place`. Returns false and adds nothing if the part is not made of triangles.
    bool Append(engine::Mesh& mesh, const tinygltf::Primitive& primitive, const engine::Matrix4& place) const;

    /// Warns the author, once for each text, of something that is lost in the game.
    void Warn(const std::string& text) const;

private:
    Rows ReadAttribute(const tinygltf::Primitive& primitive, const std::string& name) const;    // empty when it has none
    // The parts of `Append`. The corners of the primitive begin at `first`.
    void AppendCorners(engine::Mesh& mesh, const tinygltf::Primitive& primitive, const engine::Matrix4& place) const;
    void AppendUvs(engine::Mesh& mesh, const tinygltf::Primitive& primitive, std::uint32_t first) const;
    void AppendBoneWeights(engine::Mesh& mesh, const tinygltf::Primitive& primitive, std::uint32_t first) const;
    void AppendTriangles(engine::Mesh& mesh, const tinygltf::Primitive& primitive, const engine::Matrix4& place,
                         std::uint32_t first, int mode) const;
    std::string MaterialOf(const tinygltf::Primitive& primitive) const;    // empty when it names none
    engine::Matrix4 PlaceOf(int node) const;
    void FindTree();
    void NameNodes();

    Path file;
    std::unique_ptr<tinygltf::Model> model;
    std::vector<int> parents;    // by node; -1 for one at the top
    std::vector<int> topNodes;
    std::vector<std::string> names;
    mutable std::set<std::string> warnings;    // each one is logged once
};

}    // namespace builder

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

/// One of a list of the file, which may name any.
template <class T>
const T& At(const std::vector<T>& list, int place, const char* name) {
    if (place < 0 || place >= static_cast<int>(list.size()))
        throw ContentError(std::string(name) + "[" + std::to_string(place) + "] is not there");
    return list[place];
}

/// A glTF file in the axes of the game: left-handed, z forward, and the corners of a face clockwise. Whatever is read of it
/// goes through here; `ModelContent` and `ModelClips` turn it into assets. Nodes are named by their numbers.
class ModelFile {
public:
    explicit ModelFile(const Path& file);
    ~ModelFile();

    /// All geometry where it stands in the file, by the name of its material. For things that never move by themselves.
    std::map<std::string, engine::Ref<engine::Mesh>> Merge() const;

    const Path& GetPath() const { return file; }
    const tinygltf::Model& GetModel() const { return *model; }
    /// The files beside it that hold its geometry, named from its folder.
    std::vector<std::string> ListBuffers() const;

    /// At the top of the scene that the file shows first. Only trees hang below.
    const std::vector<int>& GetTopNodes() const { return topNodes; }
    /// As the file has it, unless it has none, or its neighbours have the same.
    const std::string& NameOf(int node) const { return names.at(node); }
    /// Below the whole model: "hips/spine/head".
    std::string PathOf(int node) const;
    engine::BonePose PoseOf(int node) const;

    // One number of the file's tables a column: positions have three. All as the file has it, in its axes.
    using Rows = std::vector<std::array<float, 16>>;
    Rows ReadRows(int accessor) const;
    static engine::Vector3 Mirrored(engine::Vector3 vector) { return {-vector.x, vector.y, vector.z}; }
    static engine::Quaternion Mirrored(engine::Quaternion turn) { return {turn.w, turn.x, -turn.y, -turn.z}; }
    static engine::Matrix4 Mirrored(const engine::Matrix4& matrix);

    /// Adds a part to the mesh, placed there. False when it is none of triangles; then nothing is added.
    bool Append(engine::Mesh& mesh, const tinygltf::Primitive& primitive, const engine::Matrix4& place) const;

    /// Tells the author what is missing in the game.
    void Warn(const std::string& text) const;

private:
    std::string MaterialOf(const tinygltf::Primitive& primitive) const;    // empty when it names none
    engine::Matrix4 PlaceOf(int node) const;
    void FindTree();
    void NameNodes();

    Path file;
    std::unique_ptr<tinygltf::Model> model;
    std::vector<int> parents;    // by node; -1 for one at the top
    std::vector<int> topNodes;
    std::vector<std::string> names;
    mutable std::set<std::string> warnings;    // each is told once
};

}    // namespace builder

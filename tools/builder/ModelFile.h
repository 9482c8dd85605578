#pragma once

#include "Content.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/object/Json.h"

namespace tinygltf {
class Model;
struct Primitive;
}    // namespace tinygltf

namespace builder {

/// A glTF file in the axes of the game: left-handed, z forward, and the corners of a face clockwise.
class ModelFile {
public:
    explicit ModelFile(const Path& file);
    ~ModelFile();

    /// All geometry where it stands in the file, by the name of its material. For things that never move by themselves.
    std::map<std::string, engine::Ref<engine::Mesh>> Merge() const;

    /// Adds the model to a bundle. "hero.gltf" gives "hero_model.template", the tree of the file with renderers and bones,
    /// and a mesh "hero_body.mesh" for the node "body".
    void AddTo(Content& content, const std::string& bundle) const;

    /// What may stand beside the file, in "hero.gltf.json".
    struct Setting {
        /// The bundle for the meshes. The template then has neither meshes nor materials of its own: its copies fetch them when
        /// they are shown.
        std::string meshBundle;
        static void Describe();
    };

private:
    // One number of the file's tables a column: positions have three.
    using Rows = std::vector<std::array<float, 16>>;
    Rows ReadRows(int accessor) const;
    void Append(engine::Mesh& mesh, const tinygltf::Primitive& primitive, const engine::Matrix4& place) const;
    std::string MaterialOf(const tinygltf::Primitive& primitive) const;    // empty when it names none
    engine::Matrix4 PlaceOf(int node) const;
    std::string PathOf(int node) const;
    struct Parts;
    Json MakeTree(int node, Parts& parts) const;
    void FindParents();

    Path file;
    std::unique_ptr<tinygltf::Model> model;
    std::vector<int> parents;    // by node; -1 for one at the top
};

}    // namespace builder

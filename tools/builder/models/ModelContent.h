#pragma once

#include <functional>
#include <set>

#include "ModelClips.h"
#include "ModelFile.h"
#include "SharedMaterial.h"

namespace builder {

/// Turns a model into the assets of a bundle. "hero.gltf" gives
///     "hero_model.template"    the tree of the file with renderers and bones
///     "hero_body.mesh"         the mesh of the node "body", and of all nodes with the same mesh and skin
///     "hero_skin.mat"          a material of the file, unless a shared material has its name
///     "hero_walk.clip"         each of its clips
///     "hero.avatar"            its skeleton, if the file has skins or clips
class ModelContent {
public:
    /// The optional fields of "hero.gltf.json" beside the file.
    struct Setting {
        /// The bundle for the meshes. The template then has neither meshes nor materials of its own: its copies fetch them when
        /// they are shown.
        std::string meshBundle;
        static void Describe();
    };

    /// Adds all assets, with the setting beside the file.
    static void Add(Content& content, const std::string& bundle, const ModelFile& model);

    /// For callers that need more than `Add`. The arguments must outlive this object. Call only one of the functions below,
    /// once.
    ModelContent(Content& content, const std::string& bundle, const ModelFile& model, const Setting& setting);
    void Build();
    /// Builds a part that a figure can wear, with one mesh and a skin for bones of the same names. Its template has the
    /// renderer below its root, but no bones: "hat.bones" lists the bones of the body that move it.
    void BuildPart(const ModelContent& body);

private:
    void AddTemplate(Json root);
    void ReadSkeleton();
    /// Calls `visit` with the matrices of all bones, for each pose that matters. The poses are computed anew on each call,
    /// because those of a long clip would fill the memory.
    using Places = std::vector<engine::Matrix4>;
    void ForEachPose(const std::function<void(const Places&)>& visit) const;
    Json MakeTree(int node);
    Json MakeRenderer(int node);
    /// A mesh as it is shown by all nodes with the same mesh and skin.
    struct ShownMesh {
        std::string asset;    // "hero_body.mesh"; empty if the mesh has no triangles
        Json materials = Json::array();
        Json skin;    // the fields of a `SkinnedMeshRenderer`, if the node has a skin
    };
    ShownMesh AddMesh(int node);
    Json MakeSkin(int node, engine::Mesh& mesh);
    engine::Bounds FindBox(const engine::Mesh& mesh, const std::vector<int>& joints, int root) const;
    std::string PathOf(int node) const { return body ? model.NameOf(node) : model.PathOf(node); }

    /// Returns the reference to a material for a renderer, or for the component that loads the materials.
    std::string NameMaterial(int index);
    SharedMaterial ReadMaterial(int index);
    std::string AddTexture(int index);    // "bundle/picture.png"; empty when there is none

    Content& content;
    const std::string bundle;
    const ModelFile& model;
    const std::string name;
    const Setting setting;
    const ModelContent* body = nullptr;    // the model that wears this one, if it is a part
    std::set<std::string> meshNames, ownMaterials;
    std::map<int, std::string> materialNames;
    std::map<std::pair<int, int>, ShownMesh> shownMeshes;    // by mesh and skin

    engine::Ref<engine::Avatar> avatar;    // null if nothing can move
    std::map<int, int> bones;              // indices in the avatar, by node
    std::vector<ModelClip> clips;

    // Fields of the components that load meshes and materials.
    Json fetchedMeshes = Json::array(), fetchedMaterials = Json::array();
    std::set<std::string> fetchedNames;
    Json boneIndexes;    // of a part
};

}    // namespace builder

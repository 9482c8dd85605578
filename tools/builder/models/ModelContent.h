#pragma once

#include <functional>
#include <set>

#include "ModelClips.h"
#include "ModelFile.h"
#include "SharedMaterial.h"

namespace builder {

/// Turns a model into the assets of a bundle. "hero.gltf" gives
///     "hero_model.template"    the tree of the file with renderers and bones
///     "hero_body.mesh"         the mesh of the node "body", and of those that show the same with the same skin
///     "hero_skin.mat"          a material that the file describes, unless there is one of that name for all
///     "hero_walk.clip"         each of its clips
///     "hero.avatar"            its skeleton, when anything in it can move
class ModelContent {
public:
    /// What may stand beside the file, in "hero.gltf.json".
    struct Setting {
        /// The bundle for the meshes. The template then has neither meshes nor materials of its own: its copies fetch them when
        /// they are shown.
        std::string meshBundle;
        static void Describe();
    };

    /// With the setting beside the file.
    static void Add(Content& content, const std::string& bundle, const ModelFile& model);

    /// For those who build more of it. All must outlive this object; call one of the functions once.
    ModelContent(Content& content, const std::string& bundle, const ModelFile& model, const Setting& setting);
    void Build();
    /// A part to be worn, with one mesh and a skin for bones of the same names. Its template has the renderer below its root,
    /// without bones; "hat.bones" tells which ones of the body move it.
    void BuildPart(const ModelContent& body);

private:
    void AddTemplate(Json root);
    void ReadSkeleton();
    /// Calls it with the place of each bone, for all poses that matter. They are made anew each time: those of a long clip would
    /// fill the memory.
    using Places = std::vector<engine::Matrix4>;
    void ForEachPose(const std::function<void(const Places&)>& visit) const;
    Json MakeTree(int node);
    Json MakeRenderer(int node);
    /// A mesh as nodes with the same skin show it.
    struct ShownMesh {
        std::string asset;    // "hero_body.mesh"; empty when nothing of it can be drawn
        Json materials = Json::array();
        Json skin;    // the renderer's fields for it, if it has one
    };
    ShownMesh AddMesh(int node);
    Json MakeSkin(int node, engine::Mesh& mesh);
    engine::Bounds FindBox(const engine::Mesh& mesh, const std::vector<int>& joints, int root) const;
    std::string PathOf(int node) const { return body ? model.NameOf(node) : model.PathOf(node); }

    /// As a field of a renderer, or of a component that fetches it, names it.
    std::string NameMaterial(int index);
    SharedMaterial ReadMaterial(int index);
    std::string AddTexture(int index);    // "bundle/picture.png"; empty when there is none

    Content& content;
    const std::string bundle;
    const ModelFile& model;
    const std::string name;
    const Setting setting;
    const ModelContent* body = nullptr;    // that wears this one
    std::set<std::string> meshNames, ownMaterials;
    std::map<int, std::string> materialNames;
    std::map<std::pair<int, int>, ShownMesh> shownMeshes;    // by mesh and skin

    engine::Ref<engine::Avatar> avatar;    // none for what never moves
    std::map<int, int> bones;              // of the avatar, by node
    std::vector<ModelClip> clips;

    // What the components get that fetch meshes and materials.
    Json fetchedMeshes = Json::array(), fetchedMaterials = Json::array();
    std::set<std::string> fetchedNames;
    Json boneIndexes;    // of a part
};

}    // namespace builder

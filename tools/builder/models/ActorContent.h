#pragma once

#include "Content.h"
#include "engine/base/Maths.h"

namespace builder {

class ModelContent;

/// Makes a figure from a model. "hero.actor.json" beside "hero.glb" and "hero.controller.json" gives "hero.template", with all
/// components that a figure needs:
///     {"loops": ["idle", "walk"], "late": ["wave"], "parts": ["hat.glb"]}
/// The controller refers to the clips of the model: "@hero_walk.clip".
class ActorContent {
public:
    /// An object below a bone, for what the figure carries.
    struct AttachPoint {
        static void Describe();
        std::string name;
        std::string bone;    // its path: "hips/chest/arm"
        engine::Vector3 position;
        engine::Quaternion rotation = engine::noRotation;
    };
    /// The fields of the file. Its "components" are added to the root of the template.
    struct Source {
        static void Describe();
        std::string movesLike;                 // another figure in this folder, whose controller and clips this one uses
        std::string model;                     // a file in this folder; if empty, the one with the same name
        std::vector<std::string> loops;        // clips that loop
        std::vector<std::string> late;         // clips that are downloaded on first use, each from a bundle of its own
        std::vector<std::string> keptBones;    // names of bones that stay objects when the others are removed
        std::vector<AttachPoint> attachPoints;
        std::vector<std::string> parts;    // models to be worn, with skins for the same bones: "hat.template" in "BUNDLE_hat"
        std::vector<float> coarser;        // the shares of triangles in simpler meshes for the distance; two at most
        std::map<std::string, std::string> uiMaterials;    // replacements for materials inside the UI
        std::vector<std::string> shadowless;               // nodes that never cast a shadow
    };

    explicit ActorContent(const Path& file);
    /// The model and its parts. They are not added as assets of their own.
    std::vector<std::string> ListModels() const;
    /// Call it after the rest of the folder has been added.
    void AddTo(Content& content, const std::string& bundle) const;

private:
    void AddClips(Content& content, const std::string& bundle, const std::string& modelName) const;
    void AddAttachPoints(Json& root) const;
    void AddPart(Content& content, const std::string& bundle, const ModelContent& body, const std::string& part) const;
    void AddCoarserMeshes(Content& content, Json& root) const;
    void AddRender(Json& root) const;
    Json MakeBindBones(const Json& skeleton) const;

    Path file;
    std::string name;
    Source source;
    Json components = Json::array();
};

}    // namespace builder

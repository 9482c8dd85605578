#pragma once

#include "Content.h"
#include "engine/base/Maths.h"

namespace builder {

class ModelContent;

/// Makes a figure of a model. "hero.actor.json" beside "hero.glb" and "hero.controller.json" gives "hero.template" with all that
/// its components need to know of each other:
///     {"loops": ["idle", "walk"], "late": ["wave"], "parts": ["hat.glb"]}
/// The controller names the clips of the model: "@hero_walk.clip".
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
    /// What the file says. Its "components" are further ones at the root of the template.
    struct Source {
        static void Describe();
        std::string movesLike;                 // the name of another figure here, whose controller and clips serve this one too
        std::string model;                     // a file beside this one; without it the one of the same name
        std::vector<std::string> loops;        // clips that begin anew at their end
        std::vector<std::string> late;         // clips that are fetched when somebody plays them, each from a bundle of its own
        std::vector<std::string> keptBones;    // names of those that stay objects when the others are removed
        std::vector<AttachPoint> attachPoints;
        std::vector<std::string> parts;    // models to be worn, with skins for the same bones: "hat.template" in "BUNDLE_hat"
        std::vector<float> coarser;        // lighter meshes for the distance, by their share of the triangles: two at most
        std::map<std::string, std::string> uiMaterials;    // what takes the place of a material inside the UI
        std::vector<std::string> shadowless;               // nodes that never cast a shadow
    };

    explicit ActorContent(const Path& file);
    /// The model and its parts, which no longer stand for themselves.
    std::vector<std::string> ListModels() const;
    /// The rest of its folder must be there already.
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

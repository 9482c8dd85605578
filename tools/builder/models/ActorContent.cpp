/*
 * Turns the description of a figure and its model into a template, with the clips, simpler meshes
 * and components that go with it. The constructor reads and checks the fields, and AddTo does the
 * building: ModelContent puts the model into the bundle, then the helpers take assets out of
 * Content, change them and add them again. The template itself stays a local record until its
 * components and attach points are complete. Parts that are worn go through similar steps, into
 * bundles of their own. A wrong field raises a ContentError that starts with the place of that
 * field.
 */
#include "ActorContent.h"

#include <algorithm>

#include "CoarserMesh.h"
#include "ModelContent.h"
#include "engine/content/TreeReader.h"
#include "engine/object/Describe.h"
#include "engine/object/Json.h"

namespace builder {
namespace {

/// The object with that path in the record of a template, or null.
Json* FindObject(Json& object, std::string_view path) {
    // The path starts below the object, so an empty path means the object itself. For "hips/chest"
    // the first call looks for "hips" and the next one gets "chest".
    if (path.empty()) return &object;
    const std::string_view name = path.substr(0, path.find('/'));
    // The first child with the name decides: if two siblings share it, the second is not searched.
    // After the last name, size() + 1 lies beyond the end of the path, so min() keeps substr from
    // throwing and leaves the empty path that ends the search.
    if (object.contains("children"))
        for (Json& child : object["children"])
            if (child["name"] == std::string(name)) return FindObject(child, path.substr(std::min(path.size(), name.size() + 1)));
    return nullptr;
}

/// Switches shadows off in the template: scripts switch them on, and a pooled figure must equal a new one.
void SwitchShadowsOff(Json& object) {
    if (object.contains("components"))
        for (Json& component : object["components"])
            if (component["type"] == "SkinnedMeshRenderer" || component["type"] == "MeshRenderer") {
                component["castsShadows"] = false;
                component["renderingLayers"] = 1;
            }
    if (object.contains("children"))
        for (Json& child : object["children"]) SwitchShadowsOff(child);
}

// Moves the first component of that type out of the list, and gives an empty object if there is
// none. So a caller can replace a component without asking first whether it is there.
Json TakeComponent(Json& root, const std::string& type) {
    Json& components = root["components"];
    for (std::size_t i = 0; i < components.size(); ++i)
        if (components[i]["type"] == type) {
            // The component has to be moved out before erase, which destroys it and shifts the
            // ones behind it.
            Json found = std::move(components[i]);
            components.erase(i);
            return found;
        }
    return Json::object();
}

}    // namespace

void ActorContent::AttachPoint::Describe() {
    engine::Description<AttachPoint>("ActorContent.AttachPoint")
        .Stored("name", &AttachPoint::name)
        .Stored("bone", &AttachPoint::bone)
        .Stored("position", &AttachPoint::position)
        .Stored("rotation", &AttachPoint::rotation);
}

void ActorContent::Source::Describe() {
    AttachPoint::Describe();
    engine::Description<Source>("ActorContent.Source")
        .Stored("movesLike", &Source::movesLike)
        .Stored("model", &Source::model)
        .Stored("loops", &Source::loops)
        .Stored("late", &Source::late)
        .Stored("keptBones", &Source::keptBones)
        .Stored("attachPoints", &Source::attachPoints)
        .Stored("parts", &Source::parts)
        .Stored("coarser", &Source::coarser)
        .Stored("uiMaterials", &Source::uiMaterials)
        .Stored("shadowless", &Source::shadowless);
}

// The stem is taken twice because the file has two endings: "hero.actor.json" gives "hero.actor"
// and then "hero".
ActorContent::ActorContent(const Path& file) : file(file), name(AssetName(Path(file.stem()).stem().string())) {
    Json fields = ReadJsonSource(file);
    InSource(file, [&] {
        // Source has no field for the components. They are kept as plain Json and removed here, so
        // that ReadFields sees only the fields that Source describes.
        if (fields.is_object() && fields.contains("components")) {
            components = fields["components"];
            fields.erase("components");
        }
        engine::ReadFields(&source, engine::TypeOf<Source>(), fields, engine::NoReferences());
        // Without "components" the member is still its default, an empty list, and passes.
        if (!components.is_array()) throw ContentError(".components: list expected");
        if (source.coarser.size() > 2) throw ContentError(".coarser: two at most");
        // The limits themselves are refused: 0 would leave no triangles, and 1 would only repeat
        // the full mesh. Written with a negation, the test refuses a share that is not a number
        // too.
        for (const float share : source.coarser)
            if (!(share > 0 && share < 1)) throw ContentError(".coarser: shares between 0 and 1 expected");
        // Only the name of the file is kept, because models are looked up relative to the folder
        // of the description.
        if (source.model.empty())
            if (const auto model = ModelFile::Find(file.parent_path(), Path(file.stem()).stem().string()))
                source.model = model->filename().string();
        // This also catches a figure for which no model was found: its empty name leads to the
        // folder, which is not a regular file.
        for (const std::string& model : ListModels())
            if (!std::filesystem::is_regular_file(file.parent_path() / model))
                throw ContentError(": there is no model \"" + model + "\"");
    });
}

std::vector<std::string> ActorContent::ListModels() const {
    std::vector<std::string> models = source.parts;
    models.insert(models.begin(), source.model);
    return models;
}

// The order matters. Build has to come before the assets of the model can be taken, and the
// components from the description are added after AddRender, so that its changes to shadows and
// mesh loading don't touch them.
void ActorContent::AddTo(Content& content, const std::string& bundle) const {
    const ModelFile model(file.parent_path() / source.model);
    ModelContent body(content, bundle, model, {.meshBundle = bundle + "_meshes"});
    body.Build();
    InSource(file, [&] {
        const std::string modelName = AssetName(model.GetPath().stem().string());
        // The template leaves the bundle under the name of the model and returns under the name of
        // the figure. With "body.glb" in "hero.actor.json", "body_model" becomes "hero", each with
        // the suffix for templates.
        Asset figure = content.Take(bundle, modelName + "_model" + std::string(engine::templateSuffix));
        figure.name = name + std::string(engine::templateSuffix);
        figure.file = file;
        Json& root = figure.record;
        root["name"] = name;
        // This pointer is used again further down, after AddClips and AddCoarserMeshes have added
        // and taken other assets. It relies on Content leaving the avatar where it is.
        const Asset* avatar = content.Find(bundle, modelName + ".avatar");
        if (!avatar) throw ContentError(".model: it has neither bones nor clips");
        AddClips(content, bundle, modelName);
        // If "knight" moves like "hero", its components refer to "@hero.controller",
        // "@hero.overrides" and "@hero_clips.asset". AddClips makes the last two only for a figure
        // without movesLike, so the other figure needs clips of its own.
        const std::string mover = source.movesLike.empty() ? name : AssetName(source.movesLike);
        AddCoarserMeshes(content, root);
        AddRender(root);
        // If the model brought an Animator, it makes way for the one below, which knows the
        // controller and the overrides.
        TakeComponent(root, "Animator");
        for (const Json& component :
             {Json{{"type", "Animator"},
                   {"avatar", "@" + avatar->name},
                   {"controller", "@" + mover + ".controller"},
                   {"overrides", "@" + mover + ".overrides"}},
              Json{{"type", "ActorAnimController"}, {"animator", "."}, {"setting", "@" + mover + "_clips.asset"}},
              MakeBindBones(avatar->record["bones"])})
            root["components"].push_back(component);
        for (const Json& component : components) root["components"].push_back(component);
        AddAttachPoints(root);
        // `root` refers into `figure`, so changes to the template have to be made before this
        // move.
        content.Add(bundle, std::move(figure));
        for (const std::string& part : source.parts) AddPart(content, bundle, body, part);
    });
}

// Makes a template for one worn model, bound to the bones of `body`, which must have been built
// before. With "hat.glb" and the bundle "hero", the template goes to "hero_hat" and its meshes to
// "hero_hat_meshes".
void ActorContent::AddPart(Content& content, const std::string& bundle, const ModelContent& body, const std::string& part) const {
    const ModelFile model(file.parent_path() / part);
    const std::string partName = AssetName(model.GetPath().stem().string()), partBundle = bundle + "_" + partName;
    ModelContent builder(content, partBundle, model, {.meshBundle = partBundle + "_meshes"});
    builder.BuildPart(body);
    Asset worn = content.Take(partBundle, partName + "_model" + std::string(engine::templateSuffix));
    worn.name = partName + std::string(engine::templateSuffix);
    AddCoarserMeshes(content, worn.record);
    AddRender(worn.record);
    // The component gets the first child of the template as its renderer, so the template of a
    // part needs at least one child.
    const std::string renderer = worn.record["children"][0]["name"];
    worn.record["components"].push_back(
        {{"type", "Bones"}, {"bonesIndex", "@" + partName + ".bones"}, {"skinnedMeshRenderer", renderer}});
    content.Add(partBundle, std::move(worn));
}

// An empty bone puts the point directly below the root. The points enter the tree one after the
// other, so a later one can use an earlier one as its bone: after "hand" was added to "hips/arm",
// the path "hips/arm/hand" is found as well.
void ActorContent::AddAttachPoints(Json& root) const {
    for (std::size_t i = 0; i < source.attachPoints.size(); ++i) {
        const AttachPoint& point = source.attachPoints[i];
        // Looked up anew for each point, because adding a child can move its siblings in memory
        // and make older pointers invalid.
        Json* bone = FindObject(root, point.bone);
        if (!bone) throw ContentError(".attachPoints[" + std::to_string(i) + "].bone: the model has no \"" + point.bone + "\"");
        Json place = {{"name", point.name}};
        engine::WriteValue(place["position"], point.position);
        engine::WriteValue(place["rotation"], point.rotation);
        (*bone)["children"].push_back(std::move(place));
    }
}

/// Each late clip is replaced by a placeholder that has the same length and moves nothing.
void ActorContent::AddClips(Content& content, const std::string& bundle, const std::string& modelName) const {
    // A figure that moves like another needs no clips, overrides or setting of its own. The clips
    // that came with its model are removed from the bundle again, and the rest of this method is
    // skipped.
    if (!source.movesLike.empty()) {
        if (!std::filesystem::exists(file.parent_path() / (source.movesLike + ".actor.json")))
            throw ContentError(".movesLike: there is no " + source.movesLike + ".actor.json beside it");
        // The names are collected first, because Take changes the bundle that the loop walks
        // through.
        std::vector<std::string> own;
        // Clips from other files of the folder stay: only those whose file has the same stem as
        // the model are removed.
        for (const auto& [asset, clip] : content.GetBundles().at(bundle))
            if (clip.type == "AnimationClip" && clip.file.stem() == Path(source.model).stem()) own.push_back(asset);
        for (const std::string& clip : own) content.Take(bundle, clip);
        return;
    }
    // Gives the name of the asset for a clip as the description writes it: "walk" in the model
    // "hero" becomes "hero_walk.clip". The list and the index are needed only for the message, as
    // in ".loops[1]".
    const auto assetOf = [&](const char* list, std::size_t i, const std::string& clip) {
        const std::string asset = modelName + "_" + AssetName(clip) + ".clip";
        if (!content.Find(bundle, asset))
            throw ContentError("." + std::string(list) + "[" + std::to_string(i) + "]: the model has no clip \"" + clip + "\"");
        return asset;
    };
    // Loops come before the late clips, because the placeholder of a late clip copies isLooping.
    // In the other order, a clip in both lists would get a placeholder that doesn't loop.
    for (std::size_t i = 0; i < source.loops.size(); ++i) {
        Asset clip = content.Take(bundle, assetOf("loops", i, source.loops[i]));
        clip.record["isLooping"] = true;
        content.Add(bundle, std::move(clip));
    }
    Json late = Json::array();
    for (std::size_t i = 0; i < source.late.size(); ++i) {
        Asset clip = content.Take(bundle, assetOf("late", i, source.late[i]));
        // For "wave" in the bundle "hero", the real clip moves to "hero_wave". The placeholder
        // keeps the old name in "hero", so the references of the controller stay valid.
        const std::string lateBundle = bundle + "_" + AssetName(source.late[i]);
        const Json length = clip.record["length"];
        late.push_back({{"clip", "@" + clip.name},
                        {"overrideBundleName", lateBundle},
                        {"overrideAssetName", clip.name},
                        {"length", length}});
        content.Add(bundle, {.name = clip.name,
                             .type = clip.type,
                             .record = {{"length", length}, {"isLooping", clip.record["isLooping"]}},
                             .file = file});
        // Moved last, since the entry in `late` and the placeholder still read its name, type and
        // record.
        content.Add(lateBundle, std::move(clip));
    }

    const std::string controllerName = name + ".controller";
    if (!content.Find(bundle, controllerName)) throw ContentError(": there is no " + controllerName + ".json beside it");
    // Without late clips the controller goes back unchanged. Otherwise a state without behaviours
    // gets a new list, and a state whose behaviours are something other than a list is left alone.
    Asset controller = content.Take(bundle, controllerName);
    // The states report when they play, so that the client can download their late clips.
    if (!late.empty() && controller.record.contains("layers"))
        for (Json& layer : controller.record["layers"])
            if (layer.is_object() && layer.contains("states"))
                for (Json& state : layer["states"])
                    if (state.is_object() && (!state.contains("behaviours") || state["behaviours"].is_array()))
                        state["behaviours"].push_back({{"type", "ActorAnimStateReporter"}});
    content.Add(bundle, std::move(controller));
    content.Add(bundle, {.name = name + ".overrides", .type = "AnimatorOverrides", .record = Json::object(), .file = file});
    // Made even when no clip is late, with an empty list, because AddTo refers to it in any case.
    content.Add(bundle, {.name = name + "_clips.asset",
                         .type = "ActorAnimControllerSetting",
                         .record = {{"sourceController", "@" + name + ".overrides"}, {"overrideClipItems", late}},
                         .file = file});
}

// For "$asset:hero_meshes/body.mesh" and two shares, this adds "body_lod1.mesh" and
// "body_lod2.mesh" to "hero_meshes", and writes their references to guidStrIdLod1 and
// guidStrIdLod2. Without shares the record stays as it is.
void ActorContent::AddCoarserMeshes(Content& content, Json& root) const {
    constexpr std::string_view reference = "$asset:";
    std::set<std::string> made;    // several renderers may show the same mesh
    for (Json& component : root["components"]) {
        if (component["type"] != "MeshAttach") continue;
        for (Json& item : component["meshs"]) {
            const std::string path = item["guidStrId"].get<std::string>().substr(reference.size());
            const std::string plain = path.substr(0, path.rfind('.'));
            const Asset* asset = content.Find(path);
            const engine::Ref<engine::Mesh> mesh = engine::MakeAsset<engine::Mesh>();
            mesh->Decode(asset->blocks.at(0));
            // Each level is made from the full mesh, not from the level before, so a share always
            // counts from the original triangles.
            for (std::size_t i = 0; i < source.coarser.size(); ++i) {
                const std::string level = std::to_string(i + 1), coarser = plain + "_lod" + level + ".mesh";
                const std::size_t slash = coarser.rfind('/');
                // A second renderer with the same mesh skips the work and the duplicate asset, but
                // still gets its reference below.
                if (made.insert(coarser).second)
                    content.Add(coarser.substr(0, slash),
                                MakeRawAsset(coarser.substr(slash + 1), "Mesh", MakeCoarser(*mesh, source.coarser[i])->Encode(),
                                             asset->file));
                item["guidStrIdLod" + level] = std::string(reference) + coarser;
            }
        }
    }
}

/// Adds `ActorRender`, which controls the materials and meshes of the figure instead of the attach components.
void ActorContent::AddRender(Json& root) const {
    SwitchShadowsOff(root);
    // The template must have a MaterialAttach with "renderers", or at() throws. It is replaced
    // below by one that lists materials without their renderers, since ActorRender now holds that
    // connection.
    const Json materials = TakeComponent(root, "MaterialAttach");
    Json shown = Json::array(), fetched = Json::array();
    for (const Json& item : materials.at("renderers")) {
        const std::string renderer = item["renderer"], material = item["materialId"];
        // The keys of uiMaterials are bare names, so the part up to the last colon or slash is cut
        // off: "$material:hero/skin" is looked up as "skin".
        const auto forUI = source.uiMaterials.find(material.substr(material.find_last_of(":/") + 1));
        // Shadowless nodes are compared by their last name, not by their path, so one entry covers
        // all renderers with that name.
        const std::string node = renderer.substr(renderer.rfind('/') + 1);
        shown.push_back({{"renderer", renderer},
                         {"highMaterialId", material},
                         {"uiMaterialId", forUI == source.uiMaterials.end() ? material : "$material:" + forUI->second},
                         {"notCastShadow", std::count(source.shadowless.begin(), source.shadowless.end(), node) > 0}});
        // Without a replacement both fields name the same material, and several renderers may
        // share one. Each material is listed once.
        for (const char* field : {"highMaterialId", "uiMaterialId"}) {
            const Json entry = {{"materialId", shown.back()[field]}, {"isAutoEnable", false}};
            if (std::find(fetched.begin(), fetched.end(), entry) == fetched.end()) fetched.push_back(entry);
        }
    }
    // Meshes are also loaded only when the figure is seen.
    for (Json& component : root["components"])
        if (component["type"] == "MeshAttach") component["lodEnableMethod"] = "DynamicEnable";
    root["components"].push_back({{"type", "MaterialAttach"}, {"materials", fetched}});
    root["components"].push_back({{"type", "ActorRender"}, {"renderList", shown}, {"materialAttach", "."}, {"meshAttach", "."}});
}

// Builds the path of each bone from that of its parent: "hips" with parent -1, then "chest" with
// parent 0, give "hips" and "hips/chest". The skeleton must list parents before their children,
// because known[parent] is read at once. Both lists keep the order of the skeleton, so an index
// means the same bone in each.
Json ActorContent::MakeBindBones(const Json& skeleton) const {
    Json bones = Json::array(), paths = Json::array(), kept = Json::array();
    std::vector<std::string> known;
    for (const Json& bone : skeleton) {
        const int parent = bone["parent"];
        known.push_back((parent < 0 ? "" : known[parent] + "/") + bone["name"].get<std::string>());
        bones.push_back(known.back());
        paths.push_back("$text:" + known.back());
    }
    // Kept bones are given by name alone, unlike the bones of attach points, which are paths.
    for (std::size_t i = 0; i < source.keptBones.size(); ++i) {
        const auto isIt = [&](const Json& bone) { return bone["name"] == source.keptBones[i]; };
        if (std::none_of(skeleton.begin(), skeleton.end(), isIt))
            throw ContentError(".keptBones[" + std::to_string(i) + "]: the model has no \"" + source.keptBones[i] + "\"");
        kept.push_back("$text:" + source.keptBones[i]);
    }
    return {{"type", "BindBones"}, {"allBones", bones}, {"allBonesPathStrIds", paths}, {"keptTransformStrIds", kept}};
}

}    // namespace builder

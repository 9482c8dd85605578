#include "ModelContent.h"

#include <tiny_gltf.h>

#include <algorithm>
#include <glm/gtc/type_ptr.hpp>

#include "engine/base/Text.h"
#include "engine/content/TreeReader.h"
#include "engine/graphics/resources/FrameBones.h"
#include "engine/object/Describe.h"
#include "engine/object/Json.h"

namespace builder {
namespace {

using engine::Bounds;
using engine::Matrix4;
using engine::Vector3;

template <class T>
Json ToJson(const T& value) {
    Json json;
    engine::WriteValue(json, value);
    return json;
}

engine::BonePose Halfway(const engine::BonePose& a, const engine::BonePose& b) {
    return {glm::mix(a.position, b.position, 0.5f), engine::Slerp(a.rotation, b.rotation, 0.5f),
            glm::mix(a.scale, b.scale, 0.5f)};
}

}    // namespace

void ModelContent::Setting::Describe() {
    engine::Description<Setting>("ModelContent.Setting").Stored("meshBundle", &Setting::meshBundle);
}

void ModelContent::Add(Content& content, const std::string& bundle, const ModelFile& model) {
    Setting setting;
    InSource(model.GetPath(), [&] {
        engine::ReadFields(&setting, engine::TypeOf<Setting>(), ReadFieldsBeside(model.GetPath()), engine::NoReferences());
    });
    ModelContent(content, bundle, model, setting).Build();
}

ModelContent::ModelContent(Content& content, const std::string& bundle, const ModelFile& model, const Setting& setting)
    : content(content), bundle(bundle), model(model), name(AssetName(model.GetPath().stem().string())), setting(setting) {}

void ModelContent::Build() {
    InSource(model.GetPath(), [&] {
        Json root = {{"name", name}};
        if (!model.GetModel().skins.empty() || !model.GetModel().animations.empty()) {
            ReadSkeleton();
            root["components"].push_back({{"type", "Animator"}, {"avatar", "@" + name + ".avatar"}});
        }
        for (const int node : model.GetTopNodes()) root["children"].push_back(MakeTree(node));
        AddTemplate(std::move(root));
    });
}

void ModelContent::BuildPart(const ModelContent& wearer) {
    InSource(model.GetPath(), [&] {
        body = &wearer;
        if (!body->avatar) throw ContentError("can't be worn by a model without a skeleton");
        // Bones match by path, otherwise by name: parts are often made with only a piece of the skeleton.
        const auto& known = body->avatar->GetBones();
        for (std::size_t node = 0; node < model.GetModel().nodes.size(); ++node) {
            const int number = static_cast<int>(node);
            int bone = body->avatar->Find(model.PathOf(number));
            for (std::size_t i = 0; i < known.size() && bone < 0; ++i)
                if (known[i].name == model.NameOf(number)) bone = static_cast<int>(i);
            if (bone >= 0) bones[number] = bone;
        }
        Json root = {{"name", name}};
        for (std::size_t node = 0; node < model.GetModel().nodes.size(); ++node)
            if (model.GetModel().nodes[node].mesh >= 0)
                root["children"].push_back(
                    {{"name", model.NameOf(static_cast<int>(node))}, {"components", MakeRenderer(static_cast<int>(node))}});
        if (boneIndexes.is_null() || root["children"].size() != 1) throw ContentError("a part has one mesh, with a skin");
        content.Add(bundle, {.name = name + ".bones", .type = "BonesIndex", .record = boneIndexes, .file = model.GetPath()});
        AddTemplate(std::move(root));
    });
}

void ModelContent::AddTemplate(Json root) {
    if (!setting.meshBundle.empty()) {
        Json materials = Json::array();
        for (const std::string& material : fetchedNames) materials.push_back({{"materialId", material}});
        root["components"].push_back({{"type", "MeshAttach"}, {"meshs", fetchedMeshes}});
        root["components"].push_back({{"type", "MaterialAttach"}, {"renderers", fetchedMaterials}, {"materials", materials}});
    }
    content.Add(bundle, {.name = name + "_model" + std::string(engine::templateSuffix),
                         .type = "SceneObject",
                         .record = root,
                         .file = model.GetPath()});
}

// The skeleton and its poses

void ModelContent::ReadSkeleton() {
    Json avatarRecord;
    const std::function<void(int, int)> add = [&](int node, int parent) {
        const int bone = static_cast<int>(bones.size());
        bones[node] = bone;
        const engine::BonePose pose = model.PoseOf(node);
        avatarRecord["bones"].push_back({{"name", model.NameOf(node)}, {"parent", parent}});
        avatarRecord["rest"].push_back(
            {{"position", ToJson(pose.position)}, {"rotation", ToJson(pose.rotation)}, {"scale", ToJson(pose.scale)}});
        for (const int child : model.GetModel().nodes[node].children) add(child, bone);
    };
    for (const int node : model.GetTopNodes()) add(node, -1);
    avatar = engine::MakeAsset<engine::Avatar>();
    engine::ReadFields(avatar.Get(), engine::TypeOf<engine::Avatar>(), avatarRecord, engine::NoReferences());
    avatar->OnLoaded();
    content.Add(bundle, {.name = name + ".avatar", .type = "Avatar", .record = avatarRecord, .file = model.GetPath()});
    clips = ReadClips(model);
    for (const ModelClip& clip : clips) content.Add(bundle, MakeClipAsset(model, clip));
}

void ModelContent::ForEachPose(const std::function<void(const Places&)>& visit) const {
    Places places;
    const auto place = [&](const std::vector<engine::BonePose>& pose) {
        places.clear();
        for (std::size_t i = 0; i < pose.size(); ++i) {
            const int parent = avatar->GetBones()[i].parent;
            places.push_back(parent < 0 ? pose[i].ToMatrix() : places[parent] * pose[i].ToMatrix());
        }
        visit(places);
    };
    place(avatar->GetRest());
    std::vector<std::vector<engine::BonePose>> marks = {avatar->GetRest()};
    for (const ModelClip& clip : clips) {
        std::vector<engine::BonePose> pose;
        const auto sample = [&](float seconds) {
            pose = avatar->GetRest();
            clip.clip->Sample(*avatar, seconds, pose);
        };
        constexpr int framesPerSecond = 30;
        const int last = static_cast<int>(std::ceil(clip.clip->length * framesPerSecond));
        for (int frame = 0; frame <= last; ++frame) {
            sample(std::min(static_cast<float>(frame) / framesPerSecond, clip.clip->length));
            place(pose);
        }
        for (const float part : {0.0f, 0.5f}) {
            sample(clip.clip->length * part);
            marks.push_back(pose);
        }
    }
    // Crossfades lead through poses that no clip has, so visit those halfway between all `marks`, some hundred at most.
    std::vector<engine::BonePose> between(avatar->GetRest().size());
    for (std::size_t a = 0; a < marks.size(); ++a)
        for (std::size_t b = 0; b < a; ++b) {
            for (std::size_t i = 0; i < between.size(); ++i) between[i] = Halfway(marks[a][i], marks[b][i]);
            place(between);
        }
}

/// The bounding box of a skin in all poses, relative to its root bone. Each vertex stays between the positions to which its
/// bones alone would move it, so it is enough to move one box for each bone.
Bounds ModelContent::FindBox(const engine::Mesh& mesh, const std::vector<int>& joints, int root) const {
    std::vector<std::optional<Bounds>> boxes(joints.size());
    const auto include = [](std::optional<Bounds>& box, const Bounds& other) {
        if (box)
            box->Include(other);
        else
            box = other;
    };
    for (std::size_t i = 0; i < mesh.positions.size(); ++i)
        for (int k = 0; k < 4; ++k)
            if (const int bone = mesh.boneWeights[i].bones[k]; mesh.boneWeights[i].weights[k] > 0)
                include(boxes[bone], {engine::TransformPoint(mesh.bindPoses[bone], mesh.positions[i]), Vector3()});
    std::optional<Bounds> whole;
    (body ? *body : *this).ForEachPose([&](const Places& places) {
        const Matrix4 toRoot = glm::inverse(places[root]);
        for (std::size_t i = 0; i < joints.size(); ++i)
            if (boxes[i]) include(whole, boxes[i]->Transformed(toRoot * places[joints[i]]));
    });
    return whole.value_or(Bounds());
}

// The tree

Json ModelContent::MakeTree(int node) {
    const engine::BonePose pose = model.PoseOf(node);
    Json object = {{"name", model.NameOf(node)},
                   {"position", ToJson(pose.position)},
                   {"rotation", ToJson(pose.rotation)},
                   {"scale", ToJson(pose.scale)}};
    const tinygltf::Node& source = model.GetModel().nodes[node];
    if (source.mesh >= 0)
        if (Json components = MakeRenderer(node); !components.empty()) object["components"] = std::move(components);
    for (const int child : source.children) object["children"].push_back(MakeTree(child));
    return object;
}

Json ModelContent::MakeRenderer(int node) {
    const tinygltf::Node& source = model.GetModel().nodes[node];
    const auto [known, isNew] = shownMeshes.try_emplace({source.mesh, source.skin});
    if (isNew) known->second = AddMesh(node);
    const ShownMesh& shown = known->second;
    if (shown.asset.empty()) return Json::array();
    Json mesh = "@" + shown.asset, materials = shown.materials;
    if (!setting.meshBundle.empty()) {
        const std::string renderer = PathOf(node);
        fetchedMeshes.push_back({{"renderer", renderer}, {"guidStrId", "$asset:" + setting.meshBundle + "/" + shown.asset}});
        fetchedMaterials.push_back({{"renderer", renderer}, {"materialId", materials[0]}});
        fetchedNames.insert(materials[0].get<std::string>());
        mesh = nullptr;
        materials.clear();
    }
    constexpr int layers = 1 | 4;    // is drawn, and casts shadows
    if (source.skin < 0)
        return {{{"type", "MeshFilter"}, {"mesh", mesh}},
                {{"type", "MeshRenderer"}, {"materials", materials}, {"renderingLayers", layers}}};
    Json components = Json::array({shown.skin});
    components[0].update({{"mesh", mesh}, {"materials", materials}, {"renderingLayers", layers}});
    return components;
}

ModelContent::ShownMesh ModelContent::AddMesh(int node) {
    const tinygltf::Node& source = model.GetModel().nodes[node];
    const auto& meshes = model.GetModel().meshes;
    if (source.mesh >= static_cast<int>(meshes.size()))
        throw ContentError("nodes[" + std::to_string(node) + "] has a mesh that does not exist");
    const engine::Ref<engine::Mesh> mesh = engine::MakeAsset<engine::Mesh>();
    ShownMesh shown;
    for (const tinygltf::Primitive& primitive : meshes[source.mesh].primitives) {
        const int first = static_cast<int>(mesh->indices.size());
        if (!model.Append(*mesh, primitive, Matrix4(1.0f))) continue;
        mesh->parts.push_back({first, static_cast<int>(mesh->indices.size()) - first});
        shown.materials.push_back(NameMaterial(primitive.material));
    }
    if (mesh->parts.empty()) return shown;
    if (!setting.meshBundle.empty() && shown.materials.size() != 1)
        throw ContentError("meshes[" + std::to_string(source.mesh) +
                           "]: one part with a material expected, because the mesh is in a bundle of its own");
    if (mesh->normals.size() != mesh->positions.size()) mesh->FindNormals();
    mesh->FindBounds();

    shown.asset = AssetName(name + "_" + model.NameOf(node));
    while (!meshNames.insert(shown.asset).second) shown.asset += "_" + std::to_string(node);
    shown.asset += ".mesh";
    if (source.skin >= 0) {
        for (const std::string text : shown.materials)
            if (text.starts_with('$')) content.skinMaterials.insert(text.substr(text.find(':') + 1));
        shown.skin = MakeSkin(node, *mesh);
    }
    content.Add(setting.meshBundle.empty() ? bundle : setting.meshBundle,
                MakeRawAsset(shown.asset, "Mesh", mesh->Encode(), model.GetPath()));
    return shown;
}

Json ModelContent::MakeSkin(int node, engine::Mesh& mesh) {
    const int number = model.GetModel().nodes[node].skin;
    const std::string place = "skins[" + std::to_string(number) + "]";
    if (number >= static_cast<int>(model.GetModel().skins.size())) throw ContentError(place + " does not exist");
    const tinygltf::Skin& skin = model.GetModel().skins[number];
    const int jointCount = static_cast<int>(skin.joints.size());
    for (const int joint : skin.joints)
        if (!bones.contains(joint))
            throw ContentError(place + ": the " + (body ? "body" : "scene") + " has no joint nodes[" + std::to_string(joint) +
                               "]");
    if (jointCount == 0) throw ContentError(place + " has no joints");
    ModelFile::Rows binds;
    if (skin.inverseBindMatrices >= 0) binds = model.ReadRows(skin.inverseBindMatrices);
    if (skin.inverseBindMatrices >= 0 && binds.size() < skin.joints.size())
        throw ContentError(place + " has fewer bind matrices than joints");
    if (mesh.boneWeights.size() != mesh.positions.size())
        throw ContentError("meshes[" + std::to_string(model.GetModel().nodes[node].mesh) + "]: joints for each vertex expected");

    // Keeps only the bones that move this mesh.
    std::vector<int> places(jointCount, -1), joints;
    Json paths = Json::array();
    for (engine::Mesh::BoneWeight& weight : mesh.boneWeights)
        for (int k = 0; k < 4; ++k) {
            const int joint = weight.bones[k];
            if (joint >= jointCount)
                throw ContentError("meshes[" + std::to_string(model.GetModel().nodes[node].mesh) + "]: a vertex follows joint " +
                                   std::to_string(joint) + ", but " + place + " has " + std::to_string(jointCount));
            if (weight.weights[k] == 0) continue;
            if (places[joint] < 0) {
                places[joint] = static_cast<int>(joints.size());
                joints.push_back(bones[skin.joints[joint]]);
                paths.push_back(model.PathOf(skin.joints[joint]));
                mesh.bindPoses.push_back(binds.empty() ? Matrix4(1.0f)
                                                       : ModelFile::Mirrored(Matrix4(glm::make_mat4(binds[joint].data()))));
            }
            weight.bones[k] = static_cast<std::uint16_t>(places[joint]);
        }
    if (joints.size() > engine::FrameBones::mostBones)
        throw ContentError(place + ": more than " + std::to_string(engine::FrameBones::mostBones) + " joints move one mesh");
    // The topmost joint is the root bone, to which the box is relative.
    const int root = *std::min_element(skin.joints.begin(), skin.joints.end(), [&](int a, int b) { return bones[a] < bones[b]; });
    Json component = {{"type", "SkinnedMeshRenderer"}, {"localBounds", ToJson(FindBox(mesh, joints, bones[root]))}};
    if (body)
        boneIndexes = {{"m_Indexes", joints}, {"m_RootBone", bones[root]}};
    else
        component.update({{"bones", paths}, {"rootBone", model.PathOf(root)}});
    return component;
}

// Materials

std::string ModelContent::NameMaterial(int index) {
    const auto& all = model.GetModel().materials;
    if (index >= static_cast<int>(all.size())) throw ContentError("materials[" + std::to_string(index) + "] does not exist");
    const bool isFetched = !setting.meshBundle.empty();
    const std::string own = index < 0 ? "plain" : all[index].name.empty() ? "material_" + std::to_string(index) : all[index].name;
    if (index >= 0 && content.sharedMaterials.contains(own)) return (isFetched ? "$material:" : "$surface:") + own;
    std::string& known = materialNames[index];
    if (!known.empty()) return known;
    std::string single = AssetName(name + "_" + own);
    while (!ownMaterials.insert(single).second) single += "_" + std::to_string(index);
    const SharedMaterial material = ReadMaterial(index);
    if (isFetched) {
        content.modelMaterials[bundle + "/" + single] = material;
        return known = "$material:" + bundle + "/" + single;
    }
    Json record = {{"shader", "@shaders:lit.shader"}, {"renderQueue", material.renderQueue}, {"keywords", material.keywords}};
    for (const auto& [property, value] : material.floats) record["floats"][property] = value;
    for (const auto& [property, value] : material.colors) record["colors"][property] = ToJson(value);
    for (const auto& [property, path] : material.textures)
        record["textures"][property] = "@" + path.substr(0, path.rfind('/')) + ":" + path.substr(path.rfind('/') + 1);
    content.Add(bundle, {.name = single + ".mat", .type = "Material", .record = record, .file = model.GetPath()});
    return known = "@" + single + ".mat";
}

SharedMaterial ModelContent::ReadMaterial(int index) {
    SharedMaterial material{.shader = "Scene/Lit"};
    if (index < 0) return material;
    const tinygltf::Material& source = model.GetModel().materials[index];
    const auto& surface = source.pbrMetallicRoughness;
    if (source.emissiveTexture.index >= 0 || std::ranges::any_of(source.emissiveFactor, [](double part) { return part > 0; }))
        model.Warn("the emission of materials is left out");
    if (source.extensions.contains("KHR_materials_pbrSpecularGlossiness"))
        model.Warn("material colours of the kind KHR_materials_pbrSpecularGlossiness are left out");
    if (const std::string picture = AddTexture(surface.baseColorTexture.index); !picture.empty())
        material.textures["_MainTex"] = picture;
    // The colours of the file are linear light values, but pictures and the game's colours are not.
    const auto seen = [&](int i) { return static_cast<float>(std::pow(std::max(surface.baseColorFactor[i], 0.0), 1 / 2.2)); };
    if (surface.baseColorFactor.size() == 4)
        material.colors["_Color"] = {seen(0), seen(1), seen(2), static_cast<float>(surface.baseColorFactor[3])};
    if (source.doubleSided) material.floats["_CullMode"] = 0;
    if (source.alphaMode == "MASK") {
        material.keywords = {"ALPHA_TEST"};
        material.floats["_Cutoff"] = static_cast<float>(source.alphaCutoff);
        material.renderQueue = 2450;
    } else if (source.alphaMode == "BLEND") {
        material.floats.insert({{"_SrcBlend", 5.0f}, {"_DstBlend", 10.0f}, {"_ZWrite", 0.0f}});
        material.renderQueue = 3000;
    }
    return material;
}

std::string ModelContent::AddTexture(int index) {
    const tinygltf::Model& file = model.GetModel();
    if (index < 0) return "";
    const int source = index < static_cast<int>(file.textures.size()) ? file.textures[index].source : -1;
    if (source < 0 || source >= static_cast<int>(file.images.size())) {
        model.Warn("textures[" + std::to_string(index) + "] has no picture");
        return "";
    }
    const tinygltf::Image& image = file.images[source];
    if (!image.uri.empty() && !image.uri.starts_with("data:")) {
        const std::string uri = ModelFile::DecodeUri(image.uri);
        if (std::filesystem::exists(model.GetPath().parent_path() / uri))
            return engine::ToLower((Path(bundle) / uri).lexically_normal().generic_string());
        model.Warn("its picture " + uri + " does not exist");
        return "";
    }
    const std::string_view bytes(reinterpret_cast<const char*>(image.image.data()), image.image.size());
    const bool isPng = bytes.starts_with("\x89PNG");
    if (!isPng && !bytes.starts_with("\xFF\xD8")) {
        model.Warn("images[" + std::to_string(source) + "] is not a PNG or JPEG");
        return "";
    }
    const std::string picture = name + "_picture_" + std::to_string(source) + (isPng ? ".png" : ".jpg");
    if (!content.Find(bundle, picture)) {
        Asset asset = MakeRawAsset(picture, "Texture", std::string(bytes), model.GetPath());
        asset.record["hasMips"] = true;
        content.Add(bundle, std::move(asset));
    }
    return bundle + "/" + picture;
}

}    // namespace builder

/*
 * Reads glTF models and converts them to the engine's left-handed space. The constructor loads the
 * file and `FindParents` makes sure that its nodes form trees, which the recursive methods and
 * `PathOf` rely on. From there two ways lead on: `Merge` puts everything into one mesh per
 * material, with the nodes' places worked in, while `AddTo` keeps the tree as a scene object and
 * stores a mesh for each node that has one. Both fill meshes with `Append`, which mirrors them,
 * and call `Complete` after the last part.
 */
#include "ModelFile.h"

#include <tiny_gltf.h>

#include <glm/gtc/type_ptr.hpp>
#include <numeric>
#include <set>

#include "engine/base/Text.h"
#include "engine/content/TreeReader.h"
#include "engine/object/Describe.h"
#include "engine/object/Json.h"

namespace builder {
namespace {

using engine::Matrix4;
using engine::Vector3;

// The format is right-handed: the same things with x the other way round.
const Matrix4 mirror(-1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1);
// Doing this twice gives the first vector again, which is also why `mirror` can stand on both
// sides of a matrix.
Vector3 Mirrored(Vector3 vector) { return {-vector.x, vector.y, vector.z}; }

// Normalized integers become fractions of their type's largest value: an unsigned byte of 255
// gives 1. A signed byte of -128 would give -128/127, so results below -1 are raised to -1.
double ReadNumber(const unsigned char* place, int kind, bool isNormalized) {
    // The argument only tells the type; its value is overwritten at once.
    const auto read = [&]<class T>(T value) {
        // The place may not be aligned for the type, so the bytes are copied instead of read
        // through a cast pointer.
        std::memcpy(&value, place, sizeof(T));
        if constexpr (!std::is_floating_point_v<T>)
            if (isNormalized) return std::max(-1.0, static_cast<double>(value) / std::numeric_limits<T>::max());
        return static_cast<double>(value);
    };
    switch (kind) {
        case TINYGLTF_COMPONENT_TYPE_BYTE:
            return read(std::int8_t{});
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE:
            return read(std::uint8_t{});
        case TINYGLTF_COMPONENT_TYPE_SHORT:
            return read(std::int16_t{});
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT:
            return read(std::uint16_t{});
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT:
            return read(std::uint32_t{});
        case TINYGLTF_COMPONENT_TYPE_FLOAT:
            return read(float{});
        default:
            throw ContentError("a number of an unknown kind");
    }
}

// What a mesh needs once all parts are in it.
void Complete(engine::Mesh& mesh) {
    // If one part came without normals, the counts differ and the rest can't be matched to their
    // corners. Then the normals of the whole mesh are computed anew.
    if (mesh.normals.size() != mesh.positions.size()) mesh.FindNormals();
    mesh.FindBounds();
}

}    // namespace

ModelFile::ModelFile(const Path& file) : file(file), model(std::make_unique<tinygltf::Model>()) {
    tinygltf::TinyGLTF reader;
    std::string error, warning;
    // ".glb" is the binary form of the format; files with other endings are read as its JSON form.
    const bool isGood = file.extension() == ".glb" ? reader.LoadBinaryFromFile(model.get(), &error, &warning, file.string())
                                                   : reader.LoadASCIIFromFile(model.get(), &error, &warning, file.string());
    // Keeps the first line of the reader's message, or all of it if there is just one.
    if (!isGood) throw SourceError(file, engine::Trim(error.substr(0, error.find('\n'))));
    InSource(file, [&] { FindParents(); });
}

// Stands here because deleting the model needs the complete `tinygltf::Model`, which the include
// above provides.
ModelFile::~ModelFile() = default;

void ModelFile::Setting::Describe() {
    engine::Description<Setting>("ModelFile.Setting").Stored("meshBundle", &Setting::meshBundle);
}

/// Only trees get past it, and none so deep that walking down in it could exhaust the stack.
void ModelFile::FindParents() {
    constexpr int mostLevels = 1000;
    const auto fail = [](int node, const char* text) { throw ContentError("nodes[" + std::to_string(node) + "]: " + text); };
    const int count = static_cast<int>(model->nodes.size());
    // -1 marks a node without a parent. The loops that walk up end there.
    parents.assign(count, -1);
    for (int node = 0; node < count; ++node)
        for (const int child : model->nodes[node].children) {
            if (child < 0 || child >= count) fail(node, "has a child that is not there");
            // Also catches a child that is listed twice below the same node.
            if (parents[child] >= 0) fail(child, "stands below two others");
            parents[child] = node;
        }
    // Now each node has at most one parent, so walking up either ends at a root or goes round in a
    // circle for ever. The count ends the circle: 1000 levels above a node are accepted, 1001 are
    // not.
    for (int node = 0; node < count; ++node) {
        int levels = 0;
        for (int above = parents[node]; above >= 0; above = parents[above])
            if (++levels > mostLevels) fail(node, "stands below itself, or too deep");
    }
}

// Reads an accessor into rows of floats, whatever kind of number the file has. Attributes, indices
// and bind poses all come through here, so this is where they are checked against the size of the
// buffer.
ModelFile::Rows ModelFile::ReadRows(int index) const {
    // `at` throws for an index that doesn't exist, including the -1 that stands for a missing one.
    const tinygltf::Accessor& accessor = model->accessors.at(index);
    const tinygltf::BufferView& view = model->bufferViews.at(accessor.bufferView);
    const std::vector<unsigned char>& data = model->buffers.at(view.buffer).data;
    const int columns = tinygltf::GetNumComponentsInType(accessor.type);
    const int size = tinygltf::GetComponentSizeInBytes(accessor.componentType);
    // The distance between the beginnings of two rows. It is larger than a row when other data
    // stands between them.
    const int stride = accessor.ByteStride(view);
    const std::size_t begin = view.byteOffset + accessor.byteOffset;
    // The last row needs no gap behind it: three rows of 12 bytes at a distance of 16 take 2 * 16
    // + 12 = 44 bytes, not 48. An accessor without rows needs none.
    if (columns < 1 || size < 1 || stride < 1 ||
        (accessor.count > 0 && begin + (accessor.count - 1) * stride + columns * size > data.size()))
        throw ContentError("accessors[" + std::to_string(index) + "]: lies outside its buffer");
    Rows rows(accessor.count, {0, 0, 0, 1});    // a colour of three numbers is opaque
    for (std::size_t row = 0; row < rows.size(); ++row)
        for (int column = 0; column < columns; ++column)
            rows[row][column] = static_cast<float>(
                ReadNumber(&data[begin + row * stride + column * size], accessor.componentType, accessor.normalized));
    return rows;
}

// The node's place relative to its parent, still in the space of the file. Callers do the
// mirroring.
Matrix4 ModelFile::PlaceOf(int index) const {
    const tinygltf::Node& node = model->nodes.at(index);
    // The format stores matrices column by column, as glm does, so the numbers can be taken as
    // they are.
    if (node.matrix.size() == 16) return Matrix4(glm::make_mat4(node.matrix.data()));
    // Parts that the node leaves out get the values that change nothing: no translation, no
    // rotation, a scale of 1.
    const auto part = [](const std::vector<double>& values, std::size_t i, double other) {
        return static_cast<float>(i < values.size() ? values[i] : other);
    };
    // The file has a rotation as x, y, z, w, but w comes first here, hence the index 3 before 0, 1
    // and 2.
    return engine::Pose(
        {part(node.translation, 0, 0), part(node.translation, 1, 0), part(node.translation, 2, 0)},
        {part(node.rotation, 3, 1), part(node.rotation, 0, 0), part(node.rotation, 1, 0), part(node.rotation, 2, 0)},
        {part(node.scale, 0, 1), part(node.scale, 1, 1), part(node.scale, 2, 1)});
}

// Adds one part to a mesh that may already have others. `place` is applied before the mirroring,
// because it belongs to the space of the file.
void ModelFile::Append(engine::Mesh& mesh, const tinygltf::Primitive& primitive, const Matrix4& place) const {
    // -1 means that the file names no mode, for which the format prescribes triangles.
    if (primitive.mode != TINYGLTF_MODE_TRIANGLES && primitive.mode != -1) throw ContentError("only triangles are understood");
    // A missing attribute gives no rows, which the loops below take for "not there".
    const auto read = [&](const char* name) {
        const auto found = primitive.attributes.find(name);
        return found == primitive.attributes.end() ? Rows() : ReadRows(found->second);
    };
    // Indices in the file count from the beginning of their own part. If the mesh has 24 corners
    // already, index 3 of this part becomes 27.
    const auto first = static_cast<std::uint32_t>(mesh.positions.size());
    const Rows positions = read("POSITION"), normals = read("NORMAL"), colors = read("COLOR_0"), uvs = read("TEXCOORD_0");
    for (const auto& row : positions) mesh.positions.push_back(Mirrored(engine::TransformPoint(place, {row[0], row[1], row[2]})));
    // Directions ignore the translation in `place`, but its scale would change their length, so
    // they are normalized.
    for (const auto& row : normals)
        mesh.normals.push_back(Mirrored(engine::Normalized(engine::TransformVector(place, {row[0], row[1], row[2]}))));
    // Parts without colours may stand beside others that have them.
    for (std::size_t i = 0; i < positions.size(); ++i)
        mesh.colors.push_back(i < colors.size()
                                  ? engine::Color32(engine::Color{colors[i][0], colors[i][1], colors[i][2], colors[i][3]})
                                  : engine::Color32());
    // Rows of pictures are counted from above there.
    for (std::size_t i = 0; i < positions.size(); ++i)
        mesh.uvs[0].push_back(i < uvs.size() ? engine::Vector2(uvs[i][0], 1 - uvs[i][1]) : engine::Vector2());

    // A corner needs both its bones and their weights, so a part with only one of the two adds
    // nothing here.
    const Rows bones = read("JOINTS_0"), weights = read("WEIGHTS_0");
    for (std::size_t i = 0; i < std::min(bones.size(), weights.size()); ++i) {
        engine::Mesh::BoneWeight& weight = mesh.boneWeights.emplace_back();
        for (int k = 0; k < 4; ++k) {
            weight.bones[k] = static_cast<std::uint16_t>(bones[i][k]);
            weight.weights[k] = weights[i][k];
        }
    }

    // A part without indices uses its corners in the order of the file, each three of them making
    // a triangle.
    std::vector<std::uint32_t> indices(positions.size());
    std::iota(indices.begin(), indices.end(), 0u);
    if (primitive.indices >= 0) {
        indices.clear();
        for (const auto& row : ReadRows(primitive.indices)) indices.push_back(static_cast<std::uint32_t>(row[0]));
    }
    // Mirroring turns the direction round in which a triangle's corners run, so the second and
    // third are exchanged: 0, 1, 2 becomes 0, 2, 1. Otherwise front and back would be swapped. One
    // or two indices left over at the end are ignored.
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3)
        for (const std::size_t corner : {i, i + 2, i + 1}) {
            // Compared with the corners of this part, not of the whole mesh, where a wrong index
            // could hit another part.
            if (indices[corner] >= positions.size()) throw ContentError("a triangle has a corner that is not there");
            mesh.indices.push_back(first + indices[corner]);
        }
}

// Returns an empty name for a part without a material. A material without a name is an error,
// because meshes refer to materials by name.
std::string ModelFile::MaterialOf(const tinygltf::Primitive& primitive) const {
    if (primitive.material < 0) return "";
    const std::string& name = model->materials.at(primitive.material).name;
    if (name.empty()) throw ContentError("materials[" + std::to_string(primitive.material) + "]: has no name");
    return name;
}

std::map<std::string, engine::Ref<engine::Mesh>> ModelFile::Merge() const {
    std::map<std::string, engine::Ref<engine::Mesh>> meshes;
    // A `std::function`, because the lambda calls itself for the children.
    const std::function<void(int, const Matrix4&)> add = [&](int index, const Matrix4& above) {
        const tinygltf::Node& node = model->nodes.at(index);
        // The parent's place stands on the left, so a corner goes through its own node's place
        // first and then through those above it.
        const Matrix4 place = above * PlaceOf(index);
        if (node.mesh >= 0)
            for (const tinygltf::Primitive& primitive : model->meshes.at(node.mesh).primitives) {
                // The first part with a material makes the entry. Parts without a material share
                // the one with the empty name.
                engine::Ref<engine::Mesh>& mesh = meshes[MaterialOf(primitive)];
                if (!mesh) mesh = engine::MakeAsset<engine::Mesh>();
                Append(*mesh, primitive, place);
            }
        for (const int child : node.children) add(child, place);
    };
    return InSource(file, [&] {
        // Nodes that belong to no scene are left out.
        for (const tinygltf::Scene& scene : model->scenes)
            for (const int node : scene.nodes) add(node, Matrix4(1.0f));
        for (auto& [material, mesh] : meshes) {
            // All triangles have the same material, so a single part covers every index.
            mesh->parts = {{0, static_cast<int>(mesh->indices.size())}};
            Complete(*mesh);
        }
        return meshes;
    });
}

/// What comes of the tree beside it.
struct ModelFile::Parts {
    std::vector<Asset> meshes;
    std::string meshBundle;    // empty when the renderers have their meshes and materials themselves
    // Otherwise what the renderers get, for the components that bring it.
    Json fetchedMeshes = Json::array(), fetchedMaterials = Json::array();
    // A set, because several renderers may use one material, which is to be listed once.
    std::set<std::string> materials;
};

// Adds the model as a scene object named after the file, and its meshes beside it or in the bundle
// that the setting names. In the second case the renderers stay empty and two components on the
// root say what each of them gets.
void ModelFile::AddTo(Content& content, const std::string& bundle) const {
    InSource(file, [&] {
        Setting setting;
        // The fields beside the model may name a `meshBundle`; otherwise the setting keeps its
        // default.
        engine::ReadFields(&setting, engine::TypeOf<Setting>(), ReadFieldsBeside(file), engine::NoReferences());
        Parts parts{.meshBundle = setting.meshBundle};
        const std::string name = engine::ToLower(file.stem().string());
        Json root = {{"name", name}};
        // The nodes at the top of all scenes become children of one new root, which has the file's
        // name in lower case.
        for (const tinygltf::Scene& scene : model->scenes)
            for (const int node : scene.nodes) root["children"].push_back(MakeTree(node, parts));
        if (!parts.meshBundle.empty()) {
            Json materials = Json::array();
            for (const std::string& material : parts.materials) materials.push_back({{"materialId", material}});
            root["components"] = {{{"type", "MeshAttach"}, {"meshs", parts.fetchedMeshes}},
                                  {{"type", "MaterialAttach"}, {"renderers", parts.fetchedMaterials}, {"materials", materials}}};
        }
        // The meshes are collected while the tree is made and added only now, when all nodes have
        // passed the checks.
        for (Asset& mesh : parts.meshes) content.Add(parts.meshBundle.empty() ? bundle : parts.meshBundle, std::move(mesh));
        content.Add(
            bundle,
            {.name = name + "_model" + std::string(engine::templateSuffix), .type = "SceneObject", .record = root, .file = file});
    });
}

// Makes the record of a node and everything below it, and collects meshes and what is to be
// fetched in `parts`.
Json ModelFile::MakeTree(int index, Parts& parts) const {
    const tinygltf::Node& node = model->nodes.at(index);
    // The right `mirror` leads into the space of the file, the left one back out. A translation of
    // (1, 2, 3) becomes (-1, 2, 3), and scales stay as they are.
    const Matrix4 place = mirror * PlaceOf(index) * mirror;
    // The first three columns of the matrix are the axes, and their lengths are the scale.
    // Dividing by these leaves the pure rotation.
    const engine::Vector3 scale(glm::length(Vector3(place[0])), glm::length(Vector3(place[1])), glm::length(Vector3(place[2])));
    const engine::Quaternion rotation =
        glm::quat_cast(glm::mat3(Vector3(place[0]) / scale.x, Vector3(place[1]) / scale.y, Vector3(place[2]) / scale.z));
    Json object = {{"name", node.name},
                   {"position", {place[3].x, place[3].y, place[3].z}},
                   {"rotation", {rotation.x, rotation.y, rotation.z, rotation.w}},
                   {"scale", {scale.x, scale.y, scale.z}}};
    if (node.mesh >= 0) {
        const engine::Ref<engine::Mesh> mesh = engine::MakeAsset<engine::Mesh>();
        Json materials = Json::array();
        for (const tinygltf::Primitive& primitive : model->meshes.at(node.mesh).primitives) {
            // Parts follow one another in the index list: with 36 and 12 indices they become {0,
            // 36} and {36, 12}.
            const int first = static_cast<int>(mesh->indices.size());
            // No place is worked in here, unlike in `Merge`, because the object's own position,
            // rotation and scale do that.
            Append(*mesh, primitive, Matrix4(1.0f));
            mesh->parts.push_back({first, static_cast<int>(mesh->indices.size()) - first});
            const std::string material = MaterialOf(primitive);
            // A part without a material gets null rather than no entry, so that the materials stay
            // in step with the parts.
            materials.push_back(material.empty() ? Json() : Json("$surface:" + material));
        }
        Complete(*mesh);
        // Node "Body" in "Hero.glb" gives "hero_body.mesh". Nodes with meshes need names that
        // differ in more than upper and lower case, since `Content::Add` refuses a second asset of
        // the same name.
        const std::string name = engine::ToLower(file.stem().string() + "_" + node.name) + ".mesh";
        constexpr int layers = 1 | 4;    // is drawn, and casts shadows
        Json shown = "@" + name;
        if (!parts.meshBundle.empty()) {
            // A fetched renderer is listed with one `materialId`, so a mesh with several materials
            // can't be described this way.
            if (materials.size() != 1 || materials[0].is_null())
                throw ContentError("meshes[" + std::to_string(node.mesh) +
                                   "]: one part with a material expected, as it is fetched");
            const std::string material = "$material:" + MaterialOf(model->meshes[node.mesh].primitives[0]);
            const std::string renderer = PathOf(index);
            parts.fetchedMeshes.push_back({{"renderer", renderer}, {"guidStrId", "$asset:" + parts.meshBundle + "/" + name}});
            parts.fetchedMaterials.push_back({{"renderer", renderer}, {"materialId", material}});
            parts.materials.insert(material);
            // The renderer starts without a mesh and materials; the components on the root bring
            // them.
            shown = nullptr;
            materials.clear();
        }
        if (node.skin >= 0) {
            const tinygltf::Skin& skin = model->skins.at(node.skin);
            // Bind poses are mirrored on both sides like the places of nodes, or the skin would
            // not fit its bones.
            for (const auto& row : ReadRows(skin.inverseBindMatrices))
                mesh->bindPoses.push_back(mirror * glm::make_mat4(row.data()) * mirror);
            Json bones = Json::array();
            for (const int joint : skin.joints) bones.push_back(PathOf(joint));
            Json box;    // as the first bone sees it, for it carries the box along
            // The bounds are in the space of the mesh. The first bind pose takes them into that of
            // the first bone, which is also the `rootBone` below, so the two must stay the same
            // bone.
            engine::WriteValue(box, mesh->bounds.Transformed(mesh->bindPoses.at(0)));
            object["components"] = {{{"type", "SkinnedMeshRenderer"},
                                     {"mesh", shown},
                                     {"materials", materials},
                                     {"renderingLayers", layers},
                                     {"bones", bones},
                                     {"rootBone", bones.at(0)},
                                     {"localBounds", box}}};
        } else {
            object["components"] = {{{"type", "MeshFilter"}, {"mesh", shown}},
                                    {{"type", "MeshRenderer"}, {"materials", materials}, {"renderingLayers", layers}}};
        }
        // Encoded only here, because the bind poses have to be in the mesh.
        parts.meshes.push_back(MakeRawAsset(name, "Mesh", mesh->Encode(), file));
    }
    for (const int child : node.children) object["children"].push_back(MakeTree(child, parts));
    return object;
}

// "Hips/Spine/Head" for a head below two other nodes. The new root isn't part of the path, as it
// is no node of the file. The walk ends because `FindParents` has ruled out circles.
std::string ModelFile::PathOf(int index) const {
    std::string path = model->nodes.at(index).name;
    for (int above = parents[index]; above >= 0; above = parents[above]) path = model->nodes[above].name + "/" + path;
    return path;
}

}    // namespace builder

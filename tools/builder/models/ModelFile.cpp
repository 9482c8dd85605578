#include "ModelFile.h"

#include <curl/curl.h>
#include <tiny_gltf.h>

#include <glm/gtc/matrix_inverse.hpp>
#include <glm/gtc/type_ptr.hpp>
#include <numeric>
#include <set>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/object/Describe.h"
#include "engine/object/Json.h"

namespace builder {
namespace {

using engine::Matrix4;
using engine::Vector3;

double ReadNumber(const unsigned char* place, int kind, bool isNormalized) {
    const auto read = [&]<class T>(T value) {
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

/// Keeps pictures as they are, because the client decodes them itself.
bool KeepPicture(tinygltf::Image* image, const int index, std::string* error, std::string*, int, int, const unsigned char* bytes,
                 int size, void* file) {
    // The library passes a pointer into the buffer, but does not check the buffer's length.
    if (image->bufferView >= 0) {
        const auto& model = *static_cast<const tinygltf::Model*>(file);
        const tinygltf::BufferView& view = model.bufferViews[image->bufferView];
        const std::size_t length = model.buffers[view.buffer].data.size();
        if (size < 0 || view.byteOffset > length || view.byteLength > length - view.byteOffset) {
            *error += "images[" + std::to_string(index) + "] lies outside its buffer";
            return false;
        }
    }
    image->image.assign(bytes, bytes + size);
    image->as_is = true;
    return true;
}

/// Which texture coordinates place the picture of a material on a mesh, and how they are transformed.
struct PictureUvs {
    explicit PictureUvs(const tinygltf::Material& material) {
        const tinygltf::TextureInfo& picture = material.pbrMetallicRoughness.baseColorTexture;
        set = picture.texCoord;
        const auto found = picture.extensions.find("KHR_texture_transform");
        if (found == picture.extensions.end()) return;
        const tinygltf::Value& transform = found->second;
        if (!transform.IsObject()) throw ContentError("KHR_texture_transform: record expected");
        for (const auto& [name, pair] : {std::pair("offset", &offset), std::pair("scale", &scale)})
            if (const tinygltf::Value& numbers = transform.Get(name); numbers.ArrayLen() == 2)
                *pair = {numbers.Get(0).GetNumberAsDouble(), numbers.Get(1).GetNumberAsDouble()};
        rotation = static_cast<float>(transform.Get("rotation").GetNumberAsDouble());
        if (transform.Get("texCoord").IsInt()) set = transform.Get("texCoord").GetNumberAsInt();
    }

    /// Scales, rotates and then moves the coordinates. v counts from the top, so a counter-clockwise rotation makes it smaller.
    engine::Vector2 At(engine::Vector2 uv) const {
        uv *= scale;
        const float cosine = std::cos(rotation), sine = std::sin(rotation);
        return offset + engine::Vector2(cosine * uv.x + sine * uv.y, cosine * uv.y - sine * uv.x);
    }

    int set = 0;
    engine::Vector2 offset{0, 0}, scale{1, 1};
    float rotation = 0;    // radians
};

}    // namespace

std::optional<Path> ModelFile::Find(const Path& folder, const std::string& name) {
    for (const char* ending : {".gltf", ".glb", ".GLTF", ".GLB"})
        if (const Path file = folder / (name + ending); std::filesystem::exists(file)) return file;
    return std::nullopt;
}

ModelFile::ModelFile(const Path& file) : file(file), model(std::make_unique<tinygltf::Model>()) {
    tinygltf::TinyGLTF reader;
    reader.SetImageLoader(KeepPicture, model.get());
    std::string error, warning;
    const bool isBinary = EndingOf(file) == ".glb";
    const bool isGood = InSource(file, [&] {
        return isBinary ? reader.LoadBinaryFromFile(model.get(), &error, &warning, file.string())
                        : reader.LoadASCIIFromFile(model.get(), &error, &warning, file.string());
    });
    InSource(file, [&] {
        // Checked first, because compressed geometry makes the reader fail with an error that does not name the extension.
        for (const std::string& extension : model->extensionsRequired)
            if (extension != "KHR_mesh_quantization" && extension != "KHR_materials_unlit" &&
                extension != "KHR_texture_transform")
                throw ContentError("can't be read without " + extension);
        if (!isGood) throw ContentError(std::string(engine::Trim(error.substr(0, error.find('\n')))));
        if (!model->asset.version.starts_with("2")) throw ContentError("glTF 2 expected, found " + model->asset.version);
        for (const tinygltf::Node& node : model->nodes)
            if (node.extensions.contains("EXT_mesh_gpu_instancing")) Warn("instanced copies are left out");
        FindTree();
        NameNodes();
    });
}

ModelFile::~ModelFile() = default;

void ModelFile::Warn(const std::string& text) const {
    if (warnings.insert(text).second) engine::Log::Warning("{0}: {1}", file.generic_string(), text);
}

std::vector<std::string> ModelFile::ListBuffers() const {
    std::vector<std::string> files;
    for (const tinygltf::Buffer& buffer : model->buffers)
        if (!buffer.uri.empty() && !buffer.uri.starts_with("data:")) files.push_back(DecodeUri(buffer.uri));
    return files;
}

std::string ModelFile::DecodeUri(const std::string& uri) {
    return std::unique_ptr<char, decltype(&curl_free)>(curl_easy_unescape(nullptr, uri.c_str(), 0, nullptr), curl_free).get();
}

/// Throws unless the nodes form trees, and limits their depth: walking down in them must not exhaust the stack.
void ModelFile::FindTree() {
    constexpr int mostLevels = 1000;
    const auto fail = [](int node, const char* text) { throw ContentError("nodes[" + std::to_string(node) + "]: " + text); };
    const int count = static_cast<int>(model->nodes.size());
    parents.assign(count, -1);
    for (int node = 0; node < count; ++node)
        for (const int child : model->nodes[node].children) {
            if (child < 0 || child >= count) fail(node, "has a child that does not exist");
            if (parents[child] >= 0) fail(child, "has two parents");
            parents[child] = node;
        }
    for (int node = 0; node < count; ++node) {
        int levels = 0;
        for (int above = parents[node]; above >= 0; above = parents[above])
            if (++levels > mostLevels) fail(node, "is below itself, or too deep");
    }
    if (model->scenes.empty()) {
        for (int node = 0; node < count; ++node)
            if (parents[node] < 0) topNodes.push_back(node);
        return;
    }
    topNodes = At(model->scenes, std::max(model->defaultScene, 0), "scenes").nodes;
    for (const int node : topNodes) {
        if (At(parents, node, "nodes") >= 0) fail(node, "is a top node of the scene, but has a parent");
        if (std::count(topNodes.begin(), topNodes.end(), node) > 1) fail(node, "is in the scene twice");
    }
}

void ModelFile::NameNodes() {
    std::map<int, std::set<std::string>> taken;    // by parent
    for (std::size_t i = 0; i < parents.size(); ++i) {
        // "/" separates the names of a path, "$" and "@" begin a reference, and "." is the whole tree.
        std::string name = engine::Replace(model->nodes[i].name, "/", "_");
        if (name.empty())
            name = "node_" + std::to_string(i);
        else if (name == "." || name[0] == '$' || name[0] == '@')
            name[0] = '_';
        std::set<std::string>& others = taken[parents[i]];
        std::string single = name;
        for (int number = 2; !others.insert(single).second; ++number) single = name + "_" + std::to_string(number);
        names.push_back(single);
    }
}

std::string ModelFile::PathOf(int node) const {
    std::string path = NameOf(node);
    for (int above = parents[node]; above >= 0; above = parents[above]) path = names[above] + "/" + path;
    return path;
}

ModelFile::Rows ModelFile::ReadRows(int index) const {
    const std::string name = "accessors[" + std::to_string(index) + "]";
    const tinygltf::Accessor& accessor = At(model->accessors, index, "accessors");
    const int columns = tinygltf::GetNumComponentsInType(accessor.type);
    if (columns < 1) throw ContentError(name + " has numbers of an unknown kind");
    const auto read = [&](int viewIndex, std::size_t offset, std::size_t count, int width, int kind, int stride, auto take) {
        const tinygltf::BufferView& view = At(model->bufferViews, viewIndex, "bufferViews");
        const std::vector<unsigned char>& data = At(model->buffers, view.buffer, "buffers").data;
        const int size = tinygltf::GetComponentSizeInBytes(kind);
        if (size < 1) throw ContentError(name + " has numbers of an unknown kind");
        if (stride == 0) stride = view.byteStride > 0 ? static_cast<int>(view.byteStride) : size * width;
        const std::size_t begin = view.byteOffset + offset, row = static_cast<std::size_t>(size) * width;
        if (begin > data.size() || (count > 0 && (data.size() - begin < row || (data.size() - begin - row) / stride < count - 1)))
            throw ContentError(name + " lies outside its buffer");
        for (std::size_t i = 0; i < count; ++i)
            for (int column = 0; column < width; ++column)
                take(i, column, ReadNumber(&data[begin + i * stride + column * size], kind, accessor.normalized));
    };
    constexpr std::size_t mostRows = 10'000'000;
    if (accessor.count > mostRows) throw ContentError(name + " is too long");
    Rows rows(accessor.count, {0, 0, 0, 1});    // a colour of three numbers is opaque
    if (accessor.bufferView >= 0)
        read(accessor.bufferView, accessor.byteOffset, accessor.count, columns, accessor.componentType, 0,
             [&](std::size_t row, int column, double value) { rows[row][column] = static_cast<float>(value); });
    else
        for (auto& row : rows) std::fill_n(row.begin(), columns, 0.0f);
    if (!accessor.sparse.isSparse) return rows;

    // The file replaces some of these rows.
    const auto& sparse = accessor.sparse;
    std::vector<std::size_t> places(std::clamp(sparse.count, 0, static_cast<int>(accessor.count)));
    read(sparse.indices.bufferView, sparse.indices.byteOffset, places.size(), 1, sparse.indices.componentType, 0,
         [&](std::size_t row, int, double value) { places[row] = static_cast<std::size_t>(std::max(value, 0.0)); });
    read(sparse.values.bufferView, sparse.values.byteOffset, places.size(), columns, accessor.componentType, 0,
         [&](std::size_t row, int column, double value) {
             if (places[row] >= rows.size()) throw ContentError(name + " changes a row that does not exist");
             rows[places[row]][column] = static_cast<float>(value);
         });
    return rows;
}

Matrix4 ModelFile::Mirrored(const Matrix4& matrix) {
    const Matrix4 mirror(-1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1);
    return mirror * matrix * mirror;
}

engine::BonePose ModelFile::PoseOf(int index) const {
    const tinygltf::Node& node = model->nodes.at(index);
    if (node.matrix.size() == 16) {
        const Matrix4 place = PlaceOf(index);
        Vector3 scale(glm::length(Vector3(place[0])), glm::length(Vector3(place[1])), glm::length(Vector3(place[2])));
        if (engine::IsMirrored(place)) scale.x = -scale.x;
        const Vector3 safe = glm::mix(scale, Vector3(1), glm::equal(scale, Vector3()));
        const glm::mat3 axes(Vector3(place[0]) / safe.x, Vector3(place[1]) / safe.y, Vector3(place[2]) / safe.z);
        return {Vector3(place[3]), glm::normalize(glm::quat_cast(axes)), scale};
    }
    const auto part = [](const std::vector<double>& values, std::size_t i, double other) {
        return static_cast<float>(i < values.size() ? values[i] : other);
    };
    const engine::Quaternion turn(part(node.rotation, 3, 1), part(node.rotation, 0, 0), part(node.rotation, 1, 0),
                                  part(node.rotation, 2, 0));
    return {Mirrored(Vector3(part(node.translation, 0, 0), part(node.translation, 1, 0), part(node.translation, 2, 0))),
            glm::length(turn) > 0 ? Mirrored(glm::normalize(turn)) : engine::noRotation,
            {part(node.scale, 0, 1), part(node.scale, 1, 1), part(node.scale, 2, 1)}};
}

Matrix4 ModelFile::PlaceOf(int index) const {
    const tinygltf::Node& node = model->nodes.at(index);
    return node.matrix.size() == 16 ? Mirrored(Matrix4(glm::make_mat4(node.matrix.data()))) : PoseOf(index).ToMatrix();
}

bool ModelFile::Append(engine::Mesh& mesh, const tinygltf::Primitive& primitive, const Matrix4& place) const {
    const int mode = primitive.mode < 0 ? TINYGLTF_MODE_TRIANGLES : primitive.mode;
    if (mode != TINYGLTF_MODE_TRIANGLES && mode != TINYGLTF_MODE_TRIANGLE_STRIP && mode != TINYGLTF_MODE_TRIANGLE_FAN) {
        Warn("points and lines are left out");
        return false;
    }
    if (!primitive.targets.empty()) Warn("morph targets are left out");
    const auto first = static_cast<std::uint32_t>(mesh.positions.size());
    AppendCorners(mesh, primitive, place);
    AppendUvs(mesh, primitive, first);
    AppendBoneWeights(mesh, primitive, first);
    AppendTriangles(mesh, primitive, place, first, mode);
    return true;
}

ModelFile::Rows ModelFile::ReadAttribute(const tinygltf::Primitive& primitive, const std::string& name) const {
    const auto found = primitive.attributes.find(name);
    return found == primitive.attributes.end() ? Rows() : ReadRows(found->second);
}

void ModelFile::AppendCorners(engine::Mesh& mesh, const tinygltf::Primitive& primitive, const Matrix4& place) const {
    const Rows positions = ReadAttribute(primitive, "POSITION"), normals = ReadAttribute(primitive, "NORMAL"),
               colors = ReadAttribute(primitive, "COLOR_0");
    const glm::mat3 turn = glm::inverseTranspose(glm::mat3(place));    // for normals; also correct for uneven scales
    for (const auto& row : positions) {
        if (!std::isfinite(row[0] + row[1] + row[2])) throw ContentError("a corner whose position is not finite");
        mesh.positions.push_back(engine::TransformPoint(place, Mirrored(Vector3(row[0], row[1], row[2]))));
    }
    for (const auto& row : normals) mesh.normals.push_back(engine::Normalized(turn * Mirrored(Vector3(row[0], row[1], row[2]))));
    // Parts without colours may be merged with others that have them.
    for (std::size_t i = 0; i < positions.size(); ++i)
        mesh.colors.push_back(i < colors.size()
                                  ? engine::Color32(engine::Color{colors[i][0], colors[i][1], colors[i][2], colors[i][3]})
                                  : engine::Color32());
}

/// The first channel is for the picture, the second one for the lightmap. The file counts v from the top.
void ModelFile::AppendUvs(engine::Mesh& mesh, const tinygltf::Primitive& primitive, std::uint32_t first) const {
    const PictureUvs picture(primitive.material < 0 ? tinygltf::Material()
                                                    : At(model->materials, primitive.material, "materials"));
    for (int channel = 0; channel < 2; ++channel) {
        const Rows uvs = ReadAttribute(primitive, "TEXCOORD_" + std::to_string(channel == 0 ? picture.set : channel));
        std::vector<engine::Vector2>& list = mesh.uvs[channel];
        if (channel > 0 && uvs.empty() && list.empty()) continue;
        list.resize(first);
        for (std::size_t i = 0; i < mesh.positions.size() - first; ++i) {
            engine::Vector2 uv(0, 1);
            if (i < uvs.size()) uv = {uvs[i][0], uvs[i][1]};
            if (channel == 0 && i < uvs.size()) uv = picture.At(uv);
            list.emplace_back(uv.x, 1 - uv.y);
        }
    }
}

/// Keeps the four strongest bones of each corner, and scales their weights to a sum of 1.
void ModelFile::AppendBoneWeights(engine::Mesh& mesh, const tinygltf::Primitive& primitive, std::uint32_t first) const {
    std::vector<std::pair<Rows, Rows>> sets;
    for (int i = 0; primitive.attributes.contains("JOINTS_" + std::to_string(i)); ++i)
        sets.emplace_back(ReadAttribute(primitive, "JOINTS_" + std::to_string(i)),
                          ReadAttribute(primitive, "WEIGHTS_" + std::to_string(i)));
    if (sets.empty()) return;
    std::vector<std::pair<float, int>> pulls;    // the weight and number of each bone that moves a corner
    for (std::size_t i = 0; i < mesh.positions.size() - first; ++i) {
        pulls.clear();
        for (const auto& [bones, weights] : sets)
            for (int k = 0; k < 4 && i < std::min(bones.size(), weights.size()); ++k)
                if (weights[i][k] > 0) pulls.emplace_back(weights[i][k], static_cast<int>(bones[i][k]));
        std::stable_sort(pulls.begin(), pulls.end(), [](const auto& a, const auto& b) { return a.first > b.first; });
        if (pulls.size() > 4) pulls.resize(4);
        const float sum =
            std::accumulate(pulls.begin(), pulls.end(), 0.0f, [](float all, const auto& pull) { return all + pull.first; });
        engine::Mesh::BoneWeight& weight = mesh.boneWeights.emplace_back();
        if (pulls.empty()) weight.weights[0] = 1;
        for (std::size_t k = 0; k < pulls.size(); ++k) {
            weight.bones[k] = static_cast<std::uint16_t>(pulls[k].second);
            weight.weights[k] = pulls[k].first / sum;
        }
    }
}

void ModelFile::AppendTriangles(engine::Mesh& mesh, const tinygltf::Primitive& primitive, const Matrix4& place,
                                std::uint32_t first, int mode) const {
    const std::size_t count = mesh.positions.size() - first;
    std::vector<std::uint32_t> indices(count);
    std::iota(indices.begin(), indices.end(), 0u);
    if (primitive.indices >= 0) {
        indices.clear();
        for (const auto& row : ReadRows(primitive.indices)) indices.push_back(static_cast<std::uint32_t>(row[0]));
    }
    const auto add = [&](std::size_t a, std::size_t b, std::size_t c) {
        // The change of axes mirrors all faces, so two corners are swapped, unless `place` mirrors the faces back.
        if (!engine::IsMirrored(place)) std::swap(b, c);
        for (const std::size_t corner : {a, b, c}) {
            if (indices[corner] >= count) throw ContentError("a triangle has a corner that does not exist");
            mesh.indices.push_back(first + indices[corner]);
        }
    };
    if (mode == TINYGLTF_MODE_TRIANGLES)
        for (std::size_t i = 0; i + 2 < indices.size(); i += 3) add(i, i + 1, i + 2);
    else if (mode == TINYGLTF_MODE_TRIANGLE_FAN)
        for (std::size_t i = 1; i + 1 < indices.size(); ++i) add(0, i, i + 1);
    else
        for (std::size_t i = 0; i + 2 < indices.size(); ++i) i % 2 == 0 ? add(i, i + 1, i + 2) : add(i + 1, i, i + 2);
}

std::string ModelFile::MaterialOf(const tinygltf::Primitive& primitive) const {
    if (primitive.material < 0) return "";
    const std::string& name = At(model->materials, primitive.material, "materials").name;
    if (name.empty()) throw ContentError("materials[" + std::to_string(primitive.material) + "] has no name");
    return name;
}

std::map<std::string, engine::Ref<engine::Mesh>> ModelFile::Merge() const {
    std::map<std::string, engine::Ref<engine::Mesh>> meshes;
    const std::function<void(int, const Matrix4&)> add = [&](int index, const Matrix4& above) {
        const tinygltf::Node& node = model->nodes.at(index);
        const Matrix4 place = above * PlaceOf(index);
        if (node.mesh >= 0)
            for (const tinygltf::Primitive& primitive : At(model->meshes, node.mesh, "meshes").primitives) {
                engine::Ref<engine::Mesh>& mesh = meshes[MaterialOf(primitive)];
                if (!mesh) mesh = engine::MakeAsset<engine::Mesh>();
                Append(*mesh, primitive, place);
            }
        for (const int child : node.children) add(child, place);
    };
    if (!model->animations.empty()) Warn("clips are left out, because things on maps stand still");
    return InSource(file, [&] {
        for (const int node : topNodes) add(node, Matrix4(1.0f));
        for (auto& [material, mesh] : meshes) {
            mesh->parts = {{0, static_cast<int>(mesh->indices.size())}};
            if (mesh->normals.size() != mesh->positions.size()) mesh->FindNormals();
            mesh->FindBounds();
        }
        return meshes;
    });
}

}    // namespace builder

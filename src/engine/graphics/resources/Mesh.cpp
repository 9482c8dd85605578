/*
 * Keeps the vertex and index lists of a mesh in main memory and copies them to the GPU. Edits
 * change the lists and are noted by `MarkChanged` or `MarkRangeChanged`; `Send` then uploads
 * either the noted ranges or everything. The sent counts describe the GPU's copy and stand in for
 * the lists once a mesh that isn't readable has freed them. For storage, `Encode` and `Decode`
 * turn the lists into bytes and back.
 */
#include "engine/graphics/resources/Mesh.h"

#include <algorithm>

#include "engine/base/ByteLists.h"
#include "engine/base/Log.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/resources/FrameBones.h"
#include "engine/object/Describe.h"

namespace engine {
namespace {

constexpr std::uint32_t meshMark = 0x4853454Du;    // "MESH"

// The order of the visits is also the order in the stored bytes, so changing it makes stored
// geometry unreadable. A list that is missing here is neither stored, cleared nor freed.
template <class Visit>
void ForEachList(Mesh& mesh, Visit visit) {
    visit(mesh.positions);
    visit(mesh.normals);
    visit(mesh.tangents);
    visit(mesh.colors);
    visit(mesh.wideColors);
    for (auto& uvs : mesh.uvs) visit(uvs);
    for (auto& uvs : mesh.wideUvs) visit(uvs);
    visit(mesh.indices);
    visit(mesh.parts);
    visit(mesh.boneWeights);
    visit(mesh.bindPoses);
}

/// Frees the memory of all lists. Assigning `{}` to a list would keep it.
void FreeLists(Mesh& mesh) {
    ForEachList(mesh, []<class T>(std::vector<T>& list) { list = std::vector<T>(); });
}

}    // namespace

void Mesh::Describe() {
    Description<Mesh>("Mesh")
        .Base<Object>()
        .Stored("geometry", &Mesh::geometry)
        .Field("isReadable", &Mesh::isReadable)
        .Property("vertexCount", &Mesh::GetVertexCount)
        .Property("bounds", [](Mesh& self) { return self.bounds; });
}

Mesh::Mesh() = default;
Mesh::~Mesh() = default;

void Mesh::Clear() {
    ForEachList(*this, [](auto& list) { list.clear(); });
    // The bounds keep their old value until they are set or found again.
    MarkChanged(false);
}

void Mesh::SetIndices(std::span<const std::uint32_t> newIndices, MeshTopology topology) {
    indices.assign(newIndices.begin(), newIndices.end());
    parts.assign(1, {0, static_cast<int>(indices.size()), topology});
    MarkChanged(false);
}

void Mesh::MarkChanged(bool findsBounds) {
    if (findsBounds) FindBounds();
    isChanged = true;
    // `isChanged` without any ranges means that the whole mesh must be sent.
    changedRanges.clear();
}

void Mesh::MarkRangeChanged(const MeshRange& range) {
    // The whole mesh is waiting to be sent already, which includes this range. Adding it would
    // wrongly reduce the upload to the range.
    if (isChanged && changedRanges.empty()) return;
    // A mesh that is changed but never drawn would collect ranges without end.
    if (changedRanges.size() >= 200) return MarkChanged(false);
    isChanged = true;
    changedRanges.push_back(range);
}

void Mesh::FindBounds() {
    if (positions.empty()) {
        bounds = {};
        return;
    }
    // Starts at a real position rather than at zero, or a mesh between 5 and 6 would get bounds
    // that reach down to 0.
    Vector3 low = positions.front(), high = low;
    for (const Vector3& position : positions) {
        low = glm::min(low, position);
        high = glm::max(high, position);
    }
    bounds = Bounds::FromMinMax(low, high);
}

void Mesh::FindNormals() {
    normals.assign(positions.size(), Vector3());
    // An incomplete triangle at the end is ignored: 7 indices give the triangles at 0 and 3.
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
        const std::uint32_t a = indices[i], b = indices[i + 1], c = indices[i + 2];
        if (std::max({a, b, c}) >= positions.size()) continue;
        // The length of this normal is twice the area, so large triangles count for more.
        const Vector3 normal = glm::cross(positions[b] - positions[a], positions[c] - positions[a]);
        for (const std::uint32_t corner : {a, b, c}) normals[corner] += normal;
    }
    // The factor keeps the direction but lifts the sums of tiny triangles away from zero: sides of
    // 0.001 give a length of about 0.000001, which becomes 0.01.
    for (Vector3& normal : normals) normal = Normalized(normal * 1e4f);
    MarkChanged(false);
}

void Mesh::FindTangents() {
    tangents.clear();
    MarkChanged(false);
    // The tangents stay empty then, and `ForEachStream` leaves them out.
    if (normals.size() != positions.size() || uvs[0].size() != positions.size()) return;
    std::vector<Vector3> along(positions.size()), across(positions.size());
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
        const std::uint32_t a = indices[i], b = indices[i + 1], c = indices[i + 2];
        if (std::max({a, b, c}) >= positions.size()) continue;
        const Vector3 edge1 = positions[b] - positions[a], edge2 = positions[c] - positions[a];
        const Vector2 uv1 = uvs[0][b] - uvs[0][a], uv2 = uvs[0][c] - uvs[0][a];
        // Twice the signed area of the triangle in texture space. Dividing by it gives the
        // directions in which u and v grow: for uv1 = (1, 0) and uv2 = (0, 1) it is 1, and they
        // are simply edge1 and edge2.
        const float area = uv1.x * uv2.y - uv2.x * uv1.y;
        // Without an area in texture space there are no such directions, and the division would
        // give huge or infinite numbers.
        if (std::abs(area) < 1e-12f) continue;
        for (const std::uint32_t corner : {a, b, c}) {
            along[corner] += (edge1 * uv2.y - edge2 * uv1.y) / area;
            across[corner] += (edge2 * uv1.x - edge1 * uv2.x) / area;
        }
    }
    tangents.resize(positions.size());
    for (std::size_t i = 0; i < positions.size(); ++i) {
        // Takes away the part along the normal, so that the tangent lies in the surface even where
        // triangles with different directions meet.
        const Vector3 tangent = Normalized(along[i] - normals[i] * glm::dot(normals[i], along[i]));
        // The sign tells a shader which way the third axis points, given normal and tangent. It is
        // -1 where the texture is mirrored.
        const float sign = glm::dot(glm::cross(normals[i], tangent), across[i]) < 0 ? -1.0f : 1.0f;
        tangents[i] = Vector4(tangent, sign);
    }
}

int Mesh::GetVertexCount() const {
    // Lists that are empty but unchanged were freed after the upload, so the sent count is the
    // true one. After `Clear` the mesh counts as changed, and the result is 0.
    return positions.empty() && !isChanged ? sentVertexCount : static_cast<int>(positions.size());
}

int Mesh::GetIndexCount(int part) const { return part >= 0 && part < static_cast<int>(parts.size()) ? parts[part].count : 0; }

// Visits the lists that make up the vertex data. A list whose length differs from that of the
// positions is left out, so 4 positions with 3 normals send no normals. A wide list that isn't
// empty takes the place of the narrow one. Uploading, counting and measuring all go through here
// and so agree.
template <class Visit>
void Mesh::ForEachStream(Visit visit) const {
    const auto offer = [&](VertexInput input, int numbers, bool isBytes, const auto& list) {
        if (!list.empty() && list.size() == positions.size()) visit(VertexStream{input, numbers, isBytes, list.data()});
    };
    offer(VertexInput::Position, 3, false, positions);
    offer(VertexInput::Normal, 3, false, normals);
    offer(VertexInput::Tangent, 4, false, tangents);
    if (wideColors.empty())
        offer(VertexInput::Color, 4, true, colors);
    else
        offer(VertexInput::Color, 4, false, wideColors);
    for (int channel = 0; channel < 4; ++channel) {
        const auto input = static_cast<VertexInput>(static_cast<int>(VertexInput::Uv0) + channel);
        if (wideUvs[channel].empty())
            offer(input, 2, false, uvs[channel]);
        else
            offer(input, 4, false, wideUvs[channel]);
    }
    static_assert(sizeof(BoneWeight) == 6 * sizeof(float));
    if (!bindPoses.empty()) offer(VertexInput::Bones, 6, false, boneWeights);
}

int Mesh::GetAttributeCount() const {
    if (positions.empty() && !isChanged) return sentAttributeCount;
    int count = 0;
    ForEachStream([&](const VertexStream&) { ++count; });
    return count;
}

std::size_t Mesh::GetMemorySize() const {
    if (gpu && !isChanged) return gpu->GetBytes();
    // Up to 65536 vertices the highest index is 65535, which fits into 2 bytes.
    std::size_t bytes = indices.size() * (positions.size() > 65536 ? 4 : 2);
    ForEachStream([&](const VertexStream& stream) { bytes += positions.size() * stream.GetStride(); });
    return bytes;
}

bool Mesh::IsSent() const { return gpu && gpu->IsUsable(); }

Mesh::Part Mesh::GetSentPart(int place) const {
    if (place < 0 || place >= static_cast<int>(parts.size())) return {};
    Part part = parts[place];
    // The part may have changed since the upload, so it is cut to the indices that the GPU has.
    // With 300 sent, a part of 30 from 290 becomes 10 from 290, and one that begins at 400 becomes
    // empty.
    part.first = std::clamp(part.first, 0, sentIndexCount);
    part.count = std::clamp(part.count, 0, sentIndexCount - part.first);
    return part;
}

// Corrects the list itself, so the copy in main memory changes too. The range must lie within the
// list.
void Mesh::ReplaceBadIndices(int first, int count) {
    // On some GPUs an index beyond the last vertex reads memory outside of the mesh.
    for (int i = first; i < first + count; ++i)
        if (indices[i] >= positions.size()) indices[i] = 0;
}

GpuMesh& Mesh::Send() {
    std::array<VertexStream, static_cast<int>(VertexInput::Count)> streams;
    int count = 0;
    ForEachStream([&](const VertexStream& stream) { streams[count++] = stream; });
    const std::span<const VertexStream> sent(streams.data(), count);
    const int vertexCount = static_cast<int>(positions.size()), indexCount = static_cast<int>(indices.size());
    // Ranges can only be written into a GPU mesh with the same counts; otherwise everything is
    // sent.
    const bool isSameKind = vertexCount == sentVertexCount && indexCount == sentIndexCount && count == sentAttributeCount;
    if (IsSent() && isSameKind && !changedRanges.empty()) {
        for (const MeshRange& range : changedRanges) {
            ReplaceBadIndices(range.firstIndex, range.indexCount);
            gpu->WriteRange(sent, indices, range);
        }
        changedRanges.clear();
        isChanged = false;
        return *gpu;
    }

    if (!IsSent()) gpu = Device::Get().CreateMesh();
    ReplaceBadIndices(0, indexCount);
    gpu->Write(vertexCount, sent, indices);
    changedRanges.clear();
    sentVertexCount = vertexCount;
    sentAttributeCount = count;
    sentIndexCount = indexCount;
    isChanged = false;
    if (!isReadable) {
        // Parts are still needed for drawing, as `GetSentPart` reads them, and the bind poses are
        // kept as well. All else now exists only on the GPU, which is why the sent counts are set
        // before.
        const std::vector<Part> keptParts = parts;
        const std::vector<Matrix4> keptBindPoses = bindPoses;
        FreeLists(*this);
        parts = keptParts;
        bindPoses = keptBindPoses;
    }
    return *gpu;
}

std::string Mesh::Encode() const {
    std::string bytes;
    AppendList(bytes, std::vector<std::uint32_t>{meshMark});
    // The cast is only needed because `ForEachList` takes a mesh that can change; this visitor
    // just reads.
    ForEachList(const_cast<Mesh&>(*this), [&](const auto& list) { AppendList(bytes, list); });
    AppendList(bytes, std::vector<Bounds>{bounds});
    return bytes;
}

bool Mesh::Decode(std::string_view bytes) {
    ByteReader reader(bytes);
    std::vector<std::uint32_t> mark;
    std::vector<Bounds> boxes;
    ReadList(reader, mark);
    // Reading goes on after a wrong mark, and the single check below catches this and all other
    // damage.
    if (mark != std::vector{meshMark}) reader.MarkBad();
    ForEachList(*this, [&](auto& list) { ReadList(reader, list); });
    ReadList(reader, boxes);
    MarkChanged(false);
    if (!reader.IsGood() || boxes.size() != 1) {
        // Some lists may have been filled before the damage was met, so none of them is kept.
        Clear();
        return false;
    }
    bounds = boxes.front();
    // The GPU has no room for more bones.
    const std::size_t boneCount = std::min<std::size_t>(bindPoses.size(), FrameBones::mostBones);
    // A bone without a matrix would make the shader read past the mesh's rows. With 60 bind poses,
    // bone 75 becomes bone 0.
    for (BoneWeight& weight : boneWeights)
        for (std::uint16_t& bone : weight.bones)
            if (bone >= boneCount) bone = 0;
    return true;
}

void Mesh::OnLoaded() {
    // Takes the bytes out of the object, so that they are freed at the end and the mesh doesn't
    // hold its geometry twice.
    const std::string bytes = std::exchange(geometry.content, {});
    if (bytes.empty()) return;
    if (!Decode(bytes))
        Log::Error("Mesh {0}: damaged geometry", name);
    else if (!isReadable)
        GetGpu();
}

void Mesh::OnDestroyed() {
    gpu.reset();
    FreeLists(*this);
}

}    // namespace engine

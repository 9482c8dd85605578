/*
 * Provides the mesh, bounds and bone matrices of a mesh that is bound to a skeleton. For drawing,
 * `PrepareMesh` passes the matrices from `FindMoves` to `FrameBones` and keeps the index that
 * `Renderer::AddTo` copies into its items. `Bake` applies the same matrices to the vertices on the
 * CPU instead. A bone's place comes from its scene object or, where that is null, from the `loose`
 * matrices through `boneSlots`.
 */
#include "engine/graphics/components/SkinnedMeshRenderer.h"

#include "engine/base/Clock.h"
#include "engine/base/MatrixProduct.h"
#include "engine/base/Prefetch.h"
#include "engine/graphics/resources/FrameBones.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace engine {
namespace {

/// Whether an object is below another one, and at exactly the same place.
bool IsAt(const SceneObject* object, const SceneObject& above) {
    // The comparison is exact, so even a tiny offset selects the general path in `FindMoves`. If
    // the walk passes the topmost parent without meeting `above`, the object is null and the
    // result false.
    for (; object && object != &above; object = object->GetParent()) {
        const Transform& place = object->GetTransform();
        if (place.GetLocalPosition() != Vector3() || place.GetLocalRotation() != noRotation ||
            place.GetLocalScale() != Vector3(1))
            return false;
    }
    return object != nullptr;
}

}    // namespace

void SkinnedMeshRenderer::Describe() {
    DescribeEnum<SkinQuality>("SkinQuality", {{"Auto", SkinQuality::Auto},
                                              {"OneBone", SkinQuality::OneBone},
                                              {"TwoBones", SkinQuality::TwoBones},
                                              {"FourBones", SkinQuality::FourBones}});
    Description<SkinnedMeshRenderer>("SkinnedMeshRenderer")
        .Base<Renderer>()
        .Field("mesh", &SkinnedMeshRenderer::mesh)
        .Field("bones", &SkinnedMeshRenderer::bones)
        .Field("rootBone", &SkinnedMeshRenderer::rootBone)
        .Field("localBounds", &SkinnedMeshRenderer::localBounds)
        .Field("quality", &SkinnedMeshRenderer::quality);
}

Bounds SkinnedMeshRenderer::GetLocalBounds(const Mesh* drawn) const {
    // Zero extents count as not set.
    const Bounds box = localBounds.extents == Vector3() ? Renderer::GetLocalBounds(drawn) : localBounds;
    // `GetBoundsPlace` returns the figure for a loose root, so the box is first moved from the
    // root bone's space to the figure's.
    return IsRootLoose() ? box.Transformed(loose->places[looseRoot]) : box;
}

// Each matrix takes a vertex from the mesh to its bone's space by the bind pose, then to the world
// by the bone, and back to this object. The list is static, so a call on another renderer
// overwrites it too. `mesh` must not be null, which both callers check first.
const std::vector<Matrix4>& SkinnedMeshRenderer::FindMoves() const {
    static std::vector<Matrix4> moves;
    const std::vector<Matrix4>& bindPoses = mesh->bindPoses;
    const Matrix4 worldToLocal = GetTransform().GetWorldToLocal();
    const Transform* figure = loose ? loose->figure.Get() : nullptr;
    const Matrix4 figureToLocal = figure ? worldToLocal * figure->GetLocalToWorld() : Matrix4(1.0f);
    // Usually the skin is at the same place as its figure, which saves one matrix product for each bone.
    const bool isAtFigure = figure && IsAt(&owner, figure->owner);
    moves.resize(bindPoses.size());
    static std::vector<const Transform*> places;
    places.assign(moves.size(), nullptr);
    // A pass of its own, so that the transforms are already on their way to the cache when the
    // next loop reads them. Bind poses beyond the end of `bones` keep a null place.
    for (std::size_t i = 0; i < std::min(places.size(), bones.size()); ++i) {
        places[i] = bones[i].Get();
        if (places[i]) Prefetch(*places[i]);
    }
    for (std::size_t i = 0; i < moves.size(); ++i) {
        Matrix4& move = moves[i];
        if (const Transform* bone = places[i]) {
            Multiply(worldToLocal, bone->GetLocalToWorld(), move);
        } else if (figure && i < boneSlots.size() && boneSlots[i] >= 0) {
            const Matrix4& place = loose->places[boneSlots[i]];
            // Here `figureToLocal` would change nothing, so one product is enough and the one at
            // the end of the loop is skipped.
            if (isAtFigure) {
                Multiply(place, bindPoses[i], move);
                continue;
            }
            Multiply(figureToLocal, place, move);
        } else {
            // Without an object or a slot, the bone leaves its vertices where the mesh has them.
            move = Matrix4(1.0f);
            continue;
        }
        // `move` is an operand and also the result, which `Multiply` has to allow.
        Multiply(move, bindPoses[i], move);
    }
    return moves;
}

void SkinnedMeshRenderer::Bake(Mesh& target) {
    const Mesh* source = mesh.Get();
    if (!source) {
        target.Clear();
        return;
    }
    const std::size_t count = source->positions.size();
    target.positions = source->positions;
    target.normals = source->normals;
    target.tangents = source->tangents;
    target.colors = source->colors;
    target.wideColors = source->wideColors;
    target.uvs = source->uvs;
    target.wideUvs = source->wideUvs;
    target.indices = source->indices;
    target.parts = source->parts;

    // Without bind poses or a weight for each vertex, the copy stays in its rest pose.
    if (source->boneWeights.size() == count && !source->bindPoses.empty()) {
        const std::vector<Matrix4>& moves = FindMoves();
        const int pullingBones = CountPullingBones();
        const bool hasNormals = target.normals.size() == count, hasTangents = target.tangents.size() == count;
        for (std::size_t i = 0; i < count; ++i) {
            const Mesh::BoneWeight& weight = source->boneWeights[i];
            Matrix4 move(0.0f);
            float sum = 0;
            for (int k = 0; k < pullingBones; ++k) {
                if (weight.weights[k] == 0) continue;
                move += moves[weight.bones[k]] * weight.weights[k];
                sum += weight.weights[k];
            }
            // A lower quality leaves out some weights, so the rest are scaled up to a sum of 1:
            // for weights 0.5, 0.3, 0.2 and two bones, the sum is 0.8 and they count as 0.625 and
            // 0.375.
            if (sum > 0) move /= sum;
            target.positions[i] = Vector3(move * Vector4(source->positions[i], 1));
            // The 0 as fourth number keeps the translation out of a direction, and normalizing
            // removes the bones' scale.
            if (hasNormals) target.normals[i] = Normalized(Vector3(move * Vector4(source->normals[i], 0)));
            if (hasTangents)
                target.tangents[i] =
                    Vector4(Normalized(Vector3(move * Vector4(Vector3(source->tangents[i]), 0))), source->tangents[i].w);
        }
    }
    target.MarkChanged();
}

Mesh* SkinnedMeshRenderer::PrepareMesh(const Camera&) {
    if (!mesh) return nullptr;
    if (mesh->bindPoses.empty()) {
        // Marks the mesh as not skinned, so it is drawn with the object's matrix alone.
        drawnBones = -1;
    } else if (bones.empty()) {
        return nullptr;    // it would appear in its rest pose
    } else if (drawnBones < 0 || posedFrame != Clock::FrameCount() || posedMesh != mesh.GetId()) {
        // Once a frame, however many cameras and shadows draw the mesh.
        posedFrame = Clock::FrameCount();
        // Part of the key because a mesh that is swapped within the frame has other bind poses.
        // Bones that move after this point show only in the next frame, unless the mesh changes.
        posedMesh = mesh.GetId();
        drawnBones = FrameBones::Add(FindMoves(), CountPullingBones());
    }
    return mesh.Get();
}

}    // namespace engine

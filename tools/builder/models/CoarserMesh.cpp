/*
 * Makes a mesh with fewer triangles by simplifying its parts one by one and then copying only the
 * corners still in use. Simplify picks the corners by their old indices, and MakeCoarser numbers
 * them anew and carries their other data along.
 */
#include "CoarserMesh.h"

#include <meshoptimizer.h>

namespace builder {
namespace {

std::vector<std::uint32_t> Simplify(const engine::Mesh& mesh, std::span<const std::uint32_t> indices, float share) {
    std::vector<std::uint32_t> fewer(indices.size());
    // Rounded down to whole triangles: 30 indices with a share of 0.25 give 7.5, then 7, then 6,
    // which is two triangles.
    const std::size_t wanted = static_cast<std::size_t>(static_cast<float>(indices.size()) * share) / 3 * 3;
    const auto* positions = reinterpret_cast<const float*>(mesh.positions.data());
    // The buffer grows back to full size before each attempt, because the library may write that
    // many indices, and then shrinks to the number it returns.
    const auto cut = [&](auto simplify, auto... options) {
        fewer.resize(indices.size());
        fewer.resize(simplify(fewer.data(), indices.data(), indices.size(), positions, mesh.positions.size(),
                              sizeof(engine::Vector3), wanted, 1.0f, options..., nullptr));
    };
    using Index = std::uint32_t;
    // The second method starts again from the original indices when more than one and a half times
    // the wanted number is left.
    cut([](Index* to, const Index* from, auto... rest) { return meshopt_simplify(to, from, rest...); }, 0u);
    // If faces share no corners, this method can't simplify the mesh. The other one ignores seams.
    if (fewer.size() > wanted + wanted / 2)
        cut([](Index* to, const Index* from, auto... rest) { return meshopt_simplifySloppy(to, from, rest...); });
    return fewer;
}

}    // namespace

engine::Ref<engine::Mesh> MakeCoarser(const engine::Mesh& mesh, float share) {
    engine::Ref<engine::Mesh> coarser = engine::MakeAsset<engine::Mesh>();
    coarser->bindPoses = mesh.bindPoses;
    // Shared by all parts, so a corner that two parts use is stored once.
    std::vector<int> places(mesh.positions.size(), -1);    // new indices of the corners that are kept
    std::vector<std::uint32_t> kept;
    for (const engine::Mesh::Part& part : mesh.parts) {
        const int first = static_cast<int>(coarser->indices.size());
        for (const std::uint32_t corner :
             Simplify(mesh, {mesh.indices.data() + part.first, static_cast<std::size_t>(part.count)}, share)) {
            if (places[corner] < 0) {
                places[corner] = static_cast<int>(kept.size());
                kept.push_back(corner);
            }
            coarser->indices.push_back(static_cast<std::uint32_t>(places[corner]));
        }
        // Added even if no triangles are left, so that parts keep their positions in the list.
        coarser->parts.push_back({first, static_cast<int>(coarser->indices.size()) - first, part.topology});
    }
    const auto copy = [&]<class T>(std::vector<T>& to, const std::vector<T>& from) {
        // Data that the mesh doesn't have for its corners is skipped, and its list stays empty.
        if (from.size() == mesh.positions.size())
            for (const std::uint32_t corner : kept) to.push_back(from[corner]);
    };
    copy(coarser->positions, mesh.positions);
    copy(coarser->normals, mesh.normals);
    copy(coarser->tangents, mesh.tangents);
    copy(coarser->colors, mesh.colors);
    copy(coarser->boneWeights, mesh.boneWeights);
    for (std::size_t i = 0; i < mesh.uvs.size(); ++i) copy(coarser->uvs[i], mesh.uvs[i]);
    coarser->FindBounds();
    return coarser;
}

}    // namespace builder

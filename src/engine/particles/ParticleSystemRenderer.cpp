/*
 * Turns the particles of a system into a single mesh in world space. GetDrawnMesh does the cheap
 * part: it looks up the system on the same object and keeps a table of colours and sizes over a
 * life up to date. GetLocalBounds builds on the system and the largest size found there.
 * PrepareMesh writes the vertices, and only if the particles, the transform, the mesh or, for
 * pictures, the camera's rotation differ from those of the last writing.
 */
#include "engine/particles/ParticleSystemRenderer.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "engine/graphics/components/Camera.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/object/Transform.h"
#include "engine/particles/ParticleSystem.h"

namespace engine {
namespace {

// WriteMeshes stops before the first particle that would exceed this number of vertices. With a
// mesh of 1,000 vertices, that leaves 1,048 particles.
constexpr std::size_t mostCorners = 1 << 20;

/// Multiplies in a single register, as this runs for every particle. Combining separate bytes took a third of the frame time.
Color32 Multiply(Color32 a, Color32 b) {
    const auto x = std::bit_cast<std::uint32_t>(a), y = std::bit_cast<std::uint32_t>(b);
    std::uint32_t product = 0;
    // Adding 127 before the division rounds to the nearest value, so 255 times 255 stays 255 and
    // white leaves the other colour unchanged.
    for (int channel = 0; channel < 32; channel += 8)
        product |= ((x >> channel & 255) * (y >> channel & 255) + 127) / 255 << channel;
    return std::bit_cast<Color32>(product);
}

/// The frames in the texture of a particle.
class Sheet {
public:
    // At least 1 avoids a division by zero in GetSize, and at most 1000 keeps the product of both
    // well within an int.
    Sheet(int columns, int rows) : columns(std::clamp(columns, 1, 1000)), rows(std::clamp(rows, 1, 1000)) {}

    Vector2 GetSize() const { return {1.0f / columns, 1.0f / rows}; }
    /// The bottom left corner of the frame for this part of a life.
    Vector2 GetPlace(float part) const {
        if (columns * rows == 1) return {};
        // A part of 1 would give a frame after the last one, hence the minimum. Frames run from
        // left to right, starting with the top row, while places count from the bottom: with 4
        // columns and 2 rows, part 0.6 gives frame 4, which is column 0 of the bottom row.
        const int frame = std::min(static_cast<int>(part * columns * rows), columns * rows - 1);
        return Vector2(frame % columns, rows - 1 - frame / columns) * GetSize();
    }

private:
    int columns, rows;
};

}    // namespace

void ParticleSystemRenderer::Describe() {
    Description<ParticleSystemRenderer>("ParticleSystemRenderer")
        .Base<Renderer>()
        .Stored("drawsMeshes", &ParticleSystemRenderer::drawsMeshes)
        .Stored("mesh", &ParticleSystemRenderer::mesh);
}

/// Updates only what the bounds need. The mesh itself is created when the renderer is visible.
Mesh* ParticleSystemRenderer::GetDrawnMesh() {
    if (!system) system = owner.GetComponent<ParticleSystem>();
    if (system) FindLooks();
    return nullptr;
}

void ParticleSystemRenderer::FindLooks() {
    // The copies are compared by value, so the table is also rebuilt when a script edits the curve
    // or gradient in place.
    if (colors == system->colorOverLife && sizes == system->sizeOverLife) return;
    colors = system->colorOverLife;
    sizes = system->sizeOverLife;
    largest = 0;
    for (std::size_t i = 0; i < looks.size(); ++i) {
        // Each entry is sampled in the middle of its range: the first of 256 at about 0.002, the
        // last at about 0.998.
        const float part = (static_cast<float>(i) + 0.5f) / static_cast<float>(looks.size());
        looks[i] = {colors.At(part), sizes.keys.empty() ? 1 : sizes.At(part)};
        largest = std::max(largest, std::abs(looks[i].size));
    }
    // The system's versions start at 1, so 0 makes PrepareMesh write the vertices again with the
    // new looks.
    writtenVersion = 0;
}

// Despite the name, the result is in world space, as IsDrawnInWorld returns true. The box of the
// particles' centres is widened by the furthest that a single particle can reach from its centre.
Bounds ParticleSystemRenderer::GetLocalBounds(const Mesh*) const {
    const Vector3 here = GetTransform().GetPosition();
    if (!system || !system->GetBounds()) return {here, {}};
    Bounds box = *system->GetBounds();
    if (!system->isInWorld) box = box.Transformed(GetTransform().GetLocalToWorld());
    // Reach of a particle of size 1, whichever way it is turned: for a mesh, the furthest corner
    // of its bounds from its origin; for a picture, half the diagonal of a unit square, about
    // 0.71.
    const float reach = drawsMeshes && mesh ? glm::length(glm::abs(mesh->bounds.center) + mesh->bounds.extents) : std::sqrt(0.5f);
    Vector3 scale(1);    // in world space, particles keep the scale that the object had when they were emitted
    if (!system->isInWorld) {
        // Meshes are stretched with the object.
        const glm::mat3 rows = glm::transpose(glm::mat3(GetTransform().GetLocalToWorld()));
        // The length of a row is how far a unit ball extends along that world axis after the
        // transform. An object stretched to 2 along x and turned by 90 degrees around z therefore
        // widens the box along the world's y.
        scale = drawsMeshes ? Vector3(glm::length(rows[0]), glm::length(rows[1]), glm::length(rows[2]))
                            : Vector3(system->GetPictureScale());
    }
    box.extents += scale * (reach * system->GetLargestSize() * largest);
    // A system in world space may pause while it is not visible. Without its object in the bounds, it might never become visible
    // again. Code that pauses the system may check only the centre of the bounds, so they are then centred on the object.
    if (system->isInWorld && system->IsPaused()) return {here, glm::abs(box.center - here) + box.extents};
    if (system->isInWorld && system->IsPlaying()) box.Include(here);
    return box;
}

Mesh* ParticleSystemRenderer::PrepareMesh(const Camera& camera) {
    if (!corners) {
        corners = MakeAsset<Mesh>();
        corners->name = "Particles";
    }
    if (!system) return nullptr;
    // This may be called several times a frame: for shadows, reflections and other cameras.
    const Quaternion facing = camera.GetTransform().GetRotation();
    // 0 stands for pictures as well as for a missing mesh.
    const ObjectId shape = drawsMeshes && mesh ? mesh->GetId() : 0;
    // Meshes don't turn towards the camera, so one writing serves several cameras. Pictures depend
    // on the camera's rotation but not on its position.
    const bool isWritten = writtenVersion == system->GetVersion() && writtenPlace == GetTransform().GetVersion() &&
                           writtenShape == shape && (drawsMeshes || writtenFacing == facing);
    if (isWritten) return corners.Get();
    writtenVersion = system->GetVersion();
    writtenPlace = GetTransform().GetVersion();
    writtenFacing = facing;
    // WritePictures keeps the indices it finds, so those of a mesh must be gone before it runs.
    if (std::exchange(writtenShape, shape) != shape) corners->Clear();
    if (drawsMeshes)
        WriteMeshes();
    else
        WritePictures(camera);
    corners->parts.clear();
    if (!corners->indices.empty()) corners->parts.push_back({0, static_cast<int>(corners->indices.size())});
    corners->MarkChanged(false);
    return corners.Get();
}

void ParticleSystemRenderer::WritePictures(const Camera& camera) {
    const std::vector<ParticleSystem::Particle>& particles = system->GetParticles();
    std::vector<Vector3>& positions = corners->positions;
    std::vector<Vector2>& places = corners->uvs[0];
    std::vector<std::uint32_t>& indices = corners->indices;
    positions.resize(particles.size() * 4);
    places.resize(positions.size());
    corners->colors.resize(positions.size());
    // The indices of a picture depend only on its place in the list, so existing ones are kept and
    // just the missing ones added. With 36 indices, which are 6 pictures, the next corner is 24.
    // The resize below drops the surplus when particles have disappeared.
    for (std::uint32_t corner = static_cast<std::uint32_t>(indices.size()) / 6 * 4; corner < positions.size(); corner += 4)
        indices.insert(indices.end(), {corner, corner + 1, corner + 2, corner + 2, corner + 3, corner});
    indices.resize(particles.size() * 6);

    const Matrix4 place = system->isInWorld ? Matrix4(1.0f) : GetTransform().GetLocalToWorld();
    const glm::mat3 axes(place);
    const Vector3 origin(place[3]);
    // Pictures are scaled evenly by this value, while the full matrix moves only their centres.
    const float scale = system->isInWorld ? 1 : system->GetPictureScale();
    const Vector3 right = camera.GetTransform().GetRight() * (scale * 0.5f), up = camera.GetTransform().GetUp() * (scale * 0.5f);
    const Sheet sheet(system->sheetColumns, system->sheetRows);
    const Vector2 frame = sheet.GetSize();
    for (std::size_t i = 0; i < particles.size(); ++i) {
        const ParticleSystem::Particle& particle = particles[i];
        // Requires a part below 1, as 1 would lead past the end of the table. Part 0.5 gives entry
        // 128.
        const Look& look = looks[static_cast<std::size_t>(particle.part * looks.size())];
        const Vector3 middle = axes * particle.position + origin;
        const Vector2 turn = particle.turn * (particle.size * look.size);
        // Turns the picture in the plane of the camera. For 90 degrees, turn is (0, 1) before
        // scaling, so aside points up and upwards points left.
        const Vector3 aside = right * turn.x + up * turn.y, upwards = up * turn.x - right * turn.y;
        Vector3* const corner = &positions[i * 4];
        // Bottom left, top left, top right, bottom right. The texture coordinates below must keep
        // the same order.
        corner[0] = middle - aside - upwards;
        corner[1] = middle - aside + upwards;
        corner[2] = middle + aside + upwards;
        corner[3] = middle + aside - upwards;
        std::fill_n(&corners->colors[i * 4], 4, Multiply(particle.color, look.color));
        const Vector2 start = sheet.GetPlace(particle.part);
        Vector2* const uv = &places[i * 4];
        uv[0] = start;
        uv[1] = start + Vector2(0, frame.y);
        uv[2] = start + frame;
        uv[3] = start + Vector2(frame.x, 0);
    }
}

void ParticleSystemRenderer::WriteMeshes() {
    // Unlike pictures, meshes are written from scratch each time.
    corners->Clear();
    if (!mesh || mesh->positions.empty()) return;
    const std::vector<ParticleSystem::Particle>& particles = system->GetParticles();
    const std::size_t count = mesh->positions.size();
    // Optional data is copied only if there is one value for each vertex.
    const bool hasNormals = mesh->normals.size() == count, hasColors = mesh->colors.size() == count;
    const bool hasUvs = mesh->uvs[0].size() == count;
    const Sheet sheet(system->sheetColumns, system->sheetRows);
    const Matrix4& local = GetTransform().GetLocalToWorld();
    // In world space, particles take the object's rotation but not its scale, which matches the
    // scale of 1 in GetLocalBounds.
    const glm::mat3 axes = system->isInWorld ? glm::mat3_cast(GetTransform().GetRotation()) : glm::mat3(local);
    for (const ParticleSystem::Particle& particle : particles) {
        const std::size_t first = corners->positions.size();
        if (first + count > mostCorners) break;
        const Look& look = looks[static_cast<std::size_t>(particle.part * looks.size())];
        const Vector3 middle = system->isInWorld ? particle.position : Vector3(local * Vector4(particle.position, 1));
        // The particle's own turn around the z axis is applied first, then the object's axes.
        const glm::mat3 turned =
            axes * glm::mat3(Vector3(particle.turn, 0), Vector3(-particle.turn.y, particle.turn.x, 0), forward);
        const Color32 color = Multiply(particle.color, look.color);
        const Vector2 frame = sheet.GetPlace(particle.part);
        for (std::size_t i = 0; i < count; ++i) {
            corners->positions.push_back(middle + turned * mesh->positions[i] * (particle.size * look.size));
            if (hasNormals) corners->normals.push_back(Normalized(turned * mesh->normals[i]));
            if (hasUvs) corners->uvs[0].push_back(frame + mesh->uvs[0][i] * sheet.GetSize());
            corners->colors.push_back(hasColors ? Multiply(color, mesh->colors[i]) : color);
        }
        // Indices are shifted to the particle's own copy: with a mesh of 24 vertices, those of the
        // second particle start at 24.
        for (const std::uint32_t index : mesh->indices) corners->indices.push_back(static_cast<std::uint32_t>(first) + index);
    }
}

}    // namespace engine

// The built-in meshes, such as `Mesh::Cube`.
#include <cmath>

#include "engine/graphics/resources/BuiltIn.h"
#include "engine/graphics/resources/Mesh.h"

namespace engine {
namespace {

void AddQuad(Mesh& mesh, std::uint32_t lowLeft, std::uint32_t topLeft, std::uint32_t topRight, std::uint32_t lowRight) {
    mesh.indices.insert(mesh.indices.end(), {lowLeft, topLeft, topRight, topRight, lowRight, lowLeft});
}

void AddVertex(Mesh& mesh, Vector3 position, Vector3 normal, Vector2 uv) {
    mesh.positions.push_back(position);
    mesh.normals.push_back(normal);
    mesh.uvs[0].push_back(uv);
}

/// Adds a square. Seen from the front, `across` points to the right and `upwards` up.
void AddSquare(Mesh& mesh, Vector3 center, Vector3 across, Vector3 upwards) {
    const auto first = static_cast<std::uint32_t>(mesh.positions.size());
    const Vector3 normal = Normalized(glm::cross(upwards, across));
    for (const Vector2& corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)})
        AddVertex(mesh, center + across * (corner.x - 0.5f) + upwards * (corner.y - 0.5f), normal, corner);
    AddQuad(mesh, first, first + 1, first + 2, first + 3);
}

/// A point of an outline that runs from the bottom to the top. `AddTurned` turns the outline around the y axis.
struct OutlinePoint {
    float radius, height;
    Vector2 normal;    // outwards and up
};
void AddTurned(Mesh& mesh, const std::vector<OutlinePoint>& outline, int steps) {
    const auto first = static_cast<std::uint32_t>(mesh.positions.size());
    const auto rows = static_cast<std::uint32_t>(outline.size());
    for (int step = 0; step <= steps; ++step) {
        const float part = static_cast<float>(step) / steps, angle = part * 2 * pi;
        const Vector3 outwards(std::sin(angle), 0, -std::cos(angle));
        for (std::uint32_t row = 0; row < rows; ++row) {
            const OutlinePoint& point = outline[row];
            AddVertex(mesh, outwards * point.radius + up * point.height, outwards * point.normal.x + up * point.normal.y,
                      {part, static_cast<float>(row) / (rows - 1)});
        }
    }
    for (std::uint32_t step = 0; step < static_cast<std::uint32_t>(steps); ++step)
        for (std::uint32_t row = 0; row + 1 < rows; ++row) {
            const std::uint32_t corner = first + step * rows + row;
            AddQuad(mesh, corner, corner + 1, corner + rows + 1, corner + rows);
        }
}

/// Adds the outline of half a sphere: from the equator up to the pole, or from the lower pole up to the equator.
void AddHalfBall(std::vector<OutlinePoint>& outline, float radius, float height, bool isUpper, int steps) {
    for (int step = 0; step <= steps; ++step) {
        const float angle = (static_cast<float>(step) / steps - (isUpper ? 0 : 1)) * pi / 2;
        const Vector2 normal(std::cos(angle), std::sin(angle));
        outline.push_back({radius * normal.x, height + radius * normal.y, normal});
    }
}

template <class Build>
Ref<Mesh> Shape(const char* name, Build build) {
    return BuiltIn<Mesh>(name, [&] {
        Ref<Mesh> mesh = MakeAsset<Mesh>();
        build(*mesh);
        mesh->parts = {{0, static_cast<int>(mesh->indices.size())}};
        mesh->FindTangents();
        mesh->MarkChanged();
        return mesh;
    });
}

}    // namespace

Ref<Mesh> Mesh::Cube() {
    return Shape("Cube", [](Mesh& mesh) {
        AddSquare(mesh, forward * -0.5f, right, up);
        AddSquare(mesh, forward * 0.5f, -right, up);
        AddSquare(mesh, right * -0.5f, -forward, up);
        AddSquare(mesh, right * 0.5f, forward, up);
        AddSquare(mesh, up * 0.5f, right, forward);
        AddSquare(mesh, up * -0.5f, right, -forward);
    });
}

Ref<Mesh> Mesh::Quad() {
    return Shape("Quad", [](Mesh& mesh) { AddSquare(mesh, {}, right, up); });
}

Ref<Mesh> Mesh::Plane() {
    return Shape("Plane", [](Mesh& mesh) {
        // Ten squares along each side, so that light and fog also look right when they are calculated at the vertices.
        for (int z = 0; z <= 10; ++z)
            for (int x = 0; x <= 10; ++x) AddVertex(mesh, {x - 5.0f, 0, z - 5.0f}, up, {x / 10.0f, z / 10.0f});
        for (std::uint32_t z = 0; z < 10; ++z)
            for (std::uint32_t x = 0; x < 10; ++x) AddQuad(mesh, z * 11 + x, z * 11 + x + 11, z * 11 + x + 12, z * 11 + x + 1);
    });
}

Ref<Mesh> Mesh::Sphere() {
    return Shape("Sphere", [](Mesh& mesh) {
        std::vector<OutlinePoint> outline;
        AddHalfBall(outline, 0.5f, 0, false, 8);
        outline.pop_back();
        AddHalfBall(outline, 0.5f, 0, true, 8);
        AddTurned(mesh, outline, 24);
    });
}

Ref<Mesh> Mesh::Capsule() {
    return Shape("Capsule", [](Mesh& mesh) {
        std::vector<OutlinePoint> outline;
        AddHalfBall(outline, 0.5f, -0.5f, false, 6);
        AddHalfBall(outline, 0.5f, 0.5f, true, 6);
        AddTurned(mesh, outline, 24);
    });
}

Ref<Mesh> Mesh::Cylinder() {
    return Shape("Cylinder", [](Mesh& mesh) {
        AddTurned(mesh, {{0.5f, -1, {1, 0}}, {0.5f, 1, {1, 0}}}, 24);
        AddTurned(mesh, {{0, -1, {0, -1}}, {0.5f, -1, {0, -1}}}, 24);
        AddTurned(mesh, {{0.5f, 1, {0, 1}}, {0, 1, {0, 1}}}, 24);
    });
}

Ref<Mesh> Mesh::Of(PrimitiveShape shape) {
    switch (shape) {
        case PrimitiveShape::Sphere:
            return Sphere();
        case PrimitiveShape::Capsule:
            return Capsule();
        case PrimitiveShape::Cylinder:
            return Cylinder();
        case PrimitiveShape::Plane:
            return Plane();
        case PrimitiveShape::Quad:
            return Quad();
        default:
            return Cube();
    }
}

Ref<Mesh> Mesh::FullScreen() {
    return Shape("Full Screen", [](Mesh& mesh) { AddSquare(mesh, {}, right * 2.0f, up * 2.0f); });
}

}    // namespace engine

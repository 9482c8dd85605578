#pragma once

#include "core/Client.h"
#include "engine/graphics/components/MeshRenderer.h"

namespace client {

/// The appearance of one kind of footprint.
class Footprint final : public Object {
public:
    static void Describe();

    Ref<Material> material;
    Vector2 uv1{0, 0}, uv2{1, 0}, uv3{0, 1}, uv4{1, 1};    // texture coordinates: front left, front right, back left, back right
    Vector2 size{0.15f, 0.5f};                             // width, and length in walking direction
    float duration = 5, fadeout = 1;                       // seconds
    float groundOffset = 0.02f;
};

/// Draws the footprints of one or more figures as one mesh. When the mesh is full, a new footprint replaces the oldest one. The
/// component needs a `MeshFilter` and a renderer beside it. The renderer's shader fades the footprints out: the second texture
/// coordinate has the "_Time" at which a footprint ends, and the seconds that it takes to fade.
///     prints->Initialize(64, print->material);
///     prints->AddFootprint(foot, hero.GetForward(), hero.GetRight(), *print);
class FootprintMesh final : public Component {
public:
    static void Describe();

    void Initialize(int maxCount, const Ref<Material>& material);
    void AddFootprint(Vector3 pos, Vector3 fwd, Vector3 rht, const Footprint& footprint);

private:
    Ref<Mesh> mesh;
    int footprintIndex = 0;    // the next one to write
    int maxFootprints = 64;
};

}    // namespace client

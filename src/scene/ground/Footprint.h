#pragma once

#include "core/Client.h"
#include "engine/graphics/components/MeshRenderer.h"

namespace client {

/// What a kind of footprints looks like.
class Footprint final : public Object {
public:
    static void Describe();

    Ref<Material> material;
    Vector2 uv1{0, 0}, uv2{1, 0}, uv3{0, 1}, uv4{1, 1};    // its corners in the picture: the front ones first, from left to right
    Vector2 size{0.15f, 0.5f};                             // across, and along the way
    float duration = 5, fadeout = 1;                       // seconds
    float groundOffset = 0.02f;
};

/// The footprints of one walker, or of many, in one mesh; when it is full, the oldest gives way. It stands beside a `MeshFilter`
/// and a renderer, whose shader lets prints fade: each has the time of its end, on the clock of the scene, and the seconds that
/// it takes to fade in the second texture coordinate.
///     prints->Initialize(64, print->material);
///     prints->AddFootprint(foot, hero.GetForward(), hero.GetRight(), *print);
class FootprintMesh final : public Component {
public:
    static void Describe();

    void Initialize(int maxCount, const Ref<Material>& material);
    void AddFootprint(Vector3 pos, Vector3 fwd, Vector3 rht, const Footprint& footprint);

private:
    Ref<Mesh> mesh;
    int footprintIndex = 0;    // the one that is written next
    int maxFootprints = 64;
};

}    // namespace client

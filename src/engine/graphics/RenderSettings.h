#pragma once

#include "engine/graphics/components/Light.h"
#include "engine/graphics/resources/Texture.h"
#include "engine/graphics/shading/Material.h"

namespace engine {

enum class AmbientMode { Flat, Gradient };
enum class FogMode { Linear = 1, Exponential = 2, ExponentialSquared = 3 };

/// How the scene is lit besides its lights: sky, ambient light, reflection and fog. A scene file may contain one, as
/// "renderSettings"; otherwise the scene has these defaults. A scene that is added to the current one does not change them.
struct RenderSettings {
    Ref<Material> sky;
    AmbientMode ambientMode = AmbientMode::Flat;
    Color ambient{0.35f, 0.4f, 0.45f, 1};    // from all directions; in a gradient, from above
    Color ambientEquator{0.3f, 0.3f, 0.3f, 1}, ambientGround{0.15f, 0.14f, 0.13f, 1};
    float ambientIntensity = 1, reflectionIntensity = 1;
    Ref<Texture> reflection;
    Color subtractiveShadow{0.42f, 0.48f, 0.63f, 1};    // the colour that shadows darken baked light to
    bool hasFog = false;
    FogMode fogMode = FogMode::Linear;
    Color fogColor{0.5f, 0.6f, 0.7f, 1};
    float fogDensity = 0.01f, fogStart = 50, fogEnd = 300;
    bool isFogTemporary = false;            // not stored: the fog will be changed back, unless another scene replaces it first
    Ref<Light> sun;                         // the main light; none: the brightest directional one
    std::vector<Ref<Texture>> lightmaps;    // may have null entries for textures that are set later

    /// The ambient light from a direction.
    Color GetAmbient(Vector3 direction) const;

    static RenderSettings& Current();
    static void Describe();
};

}    // namespace engine

#pragma once

#include "Source.h"
#include "engine/object/Layers.h"

namespace builder {

/// A map as its author writes it: a file below "maps", named like the map.
struct MapSource {
    static void Describe();

    /// When the client downloads the mesh of an object.
    enum class Arrival { Later, First, WhenNear };

    struct Place {
        std::vector<float> position;    // [x, z] stands on the ground, [x, y, z] anywhere
        float turn = 0;                 // about the vertical axis, degrees
        engine::Vector3 rotation;       // about all axes, degrees; `turn` is added to it
        float scale = 1;
        float shownWithin = 0;    // of the player, in metres; 0: always
        std::string tag;
        std::string layer = "Default";
        std::string link;    // a name for the scripts
        std::string with;    // the `link` of another object; both are shown and hidden together

        engine::Vector3 Turns() const { return rotation + engine::Vector3(0, turn, 0); }
    };
    struct Thing : Place {
        std::string model;    // a glTF file below "models"
        Arrival arrives = Arrival::Later;
        bool hasCollider = false;                        // for rays: the ground, and what hides the player from the camera
        bool isPassable = false;                         // players can walk through it
        int lightmap = -1;                               // in `lightmaps`; its model then has second texture coordinates
        std::vector<float> lightmapPlace{1, 1, 0, 0};    // its part of that picture: scale and offset
    };
    struct Effect : Place {
        std::string asset;    // a template, "bundle/name.template"
    };
    /// The reflections on the surfaces in a box.
    struct Probe : Place {
        std::string cubeMap;    // an asset of that type, "bundle/name.asset"
        engine::Vector3 size{10, 10, 10};
        float blendDistance = 1;
        int importance = 1;
    };
    struct Air {
        engine::Color ambient{0.5f, 0.55f, 0.62f, 1};
        std::vector<engine::Color> gradient;    // used instead of `ambient`: from above, from the sides, and from below
        engine::Color shadow{0.4f, 0.45f, 0.55f, 1};
        engine::Color fog{0.8f, 0.88f, 0.93f, 1};
        float fogStart = 60, fogEnd = 300;
        bool hasFog = true;
    };
    struct Sun {
        engine::Vector3 rotation{50, -30, 0};
        engine::Color color{1, 1, 1, 1};
        float intensity = 1;
    };
    struct Minimap {
        engine::Vector2 center;
        float size = 50;    // half a side of the square that it shows
        int pixels = 256;
        engine::Color background{0.18f, 0.53f, 0.69f, 1};    // the colour where the map has no ground: the sea
    };
    struct HeightFog {
        engine::Color color{1, 1, 1, 1};
        float density = 0, rate = 1, heightStart = 0, heightEnd = 1, heightRate = 1, depthStart = 0, depthEnd = 1, depthRate = 1;
    };

    int sceneId = 0;
    Air air;
    Sun sun;
    std::string skyModel, skyTexture;
    std::vector<std::string> lightmaps;
    Minimap minimap;
    std::vector<HeightFog> heightFog;    // none or one
    float cellSize = 1;                  // of the grid for path finding
    std::vector<Thing> objects;
    std::vector<Effect> effects;
    std::vector<Probe> probes;
    std::vector<Place> places;    // invisible; scripts find them by their links
};

}    // namespace builder

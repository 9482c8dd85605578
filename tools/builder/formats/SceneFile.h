#pragma once

#include <array>
#include <string>
#include <vector>

#include "Pool.h"
#include "StringTable.h"
#include "engine/base/Color.h"
#include "engine/base/Maths.h"

namespace builder {

/// A map in the format that the client streams: light, fog, and a list for each kind of object. Fields that end in `Id` are
/// numbers in the string table, -1 for none. Those of assets refer to their guids.
class SceneFile {
public:
    using Color = engine::Color;
    using Vector3 = engine::Vector3;

    struct Node {
        std::string tag;
        int layer = 0;
        Vector3 position;
        engine::Quaternion rotation = engine::noRotation;
        Vector3 scale{1, 1, 1};
        int link = -1;          // its own number, different for each node of the map
        int parentLink = -1;    // is switched on and off together with that node
    };
    struct Renderer : Node {
        int cullingDistance = 10;    // a class of distances; 10 is always shown
        int meshSize = 0;            // 0: in the bundle "base", 2: in "high", otherwise in a bundle of its own
        int mesh = 0;
        int material = 0;    // in the material table
        int lightmap = -1;
        std::array<float, 4> lightmapPlace{1, 1, 0, 0};
        int reflectionProbeUse = 0, lightProbeUse = 0;
        std::uint32_t renderingLayers = 1;    // bit 15: is loaded before the map is shown
        bool hasCollider = false;
    };
    struct Effect : Node {
        int cullingDistance = 10;
        int bundleId = -1, assetId = -1;
    };
    struct Camera : Node {
        bool isEnabled = true, isOrthographic = false;
        float orthographicSize = 5, fieldOfView = 60, near = 0.3f, far = 1000, depth = 0;
        int clear = 1;
        Color background;
        int layers = -1;
        bool isMinimap = false;
        int minimapWidth = 512, minimapHeight = 512;
        float minimapYaw = 0;
    };
    struct Light : Node {
        int type = 1;
        Color color{1, 1, 1, 1};
        float intensity = 1;
        int layers = -1, renderingLayers = -1;
    };
    struct ReflectionProbe : Node {
        int cubemapId = -1;
        int importance = 1;
        float intensity = 1, blendDistance = 1;
        Vector3 size{10, 10, 10}, center;
    };
    struct Environment {
        Color shadow, ambient, ambientGround, ambientEquator, ambientSky, fog;
        int ambientMode = 0, fogMode = 1;
        float ambientIntensity = 1, fogDensity = 0, fogStart = 0, fogEnd = 300;
        bool hasFog = false;
    };
    struct HeightFog {
        bool isOn = false;
        Color color;
        float density = 0, rate = 0, heightStart = 0, heightEnd = 0, heightRate = 0, depthStart = 0, depthEnd = 0, depthRate = 0;
    };
    struct Lightmap {
        int textureId = -1, lowTextureId = -1;
    };
    struct Link {
        std::string name;
        int link;
    };

    std::string name;
    Environment environment;
    HeightFog heightFog;
    Vector3 shadowRotation;
    int skyMeshId = -1, skyTextureId = -1, lowSkyTextureId = -1;
    std::array<float, 4> skyTexturePlace{1, 1, 0, 0};
    std::vector<Lightmap> lightmaps;
    std::vector<Renderer> renderers;
    std::vector<Effect> effects;
    std::vector<Camera> cameras;
    std::vector<Light> lights;
    std::vector<ReflectionProbe> reflectionProbes;
    std::vector<Node> empties;
    std::vector<Link> links;    // names under which the scripts find nodes

    /// The body of the map's pack, which is not compressed.
    std::string Write(StringTable& strings) const;
};

}    // namespace builder

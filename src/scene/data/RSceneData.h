#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/Client.h"
#include "engine/base/Color.h"
#include "engine/base/EnumInfo.h"
#include "engine/object/Object.h"

namespace client {

/// The contents of a map's file: its objects, its light and its fog. The records keep the order of the file: node k of a kind is
/// built from record k.
///     const RSceneData::LightItem& light = data->lights[0];
///     SetColor(data->GetColor(light.colorId));
/// Fields that end in `Id` are indices of vectors in the file. Read those with `GetVector`, `GetColor` and so on, as an index may
/// be invalid. Fields that end in `StrId` are numbers of the string pool, and `GuidStrId` those that `WebGLDatabase` knows.
/// Enumerations have the file's numbers; `Known` converts them to the engine's.
class RSceneData final : public Object {
public:
    static void Describe();

    struct TransformItem {
        std::int32_t tagStrId = -1;
        std::uint8_t layer = 0;
        std::int16_t positionId = -1, rotationId = -1, scaleId = -1;
        std::int16_t linkId = -1, parentLinkId = -1;
    };
    struct RendererItem {
        TransformItem transform;
        std::uint8_t cullingDisType = 0;
        std::uint8_t meshSizeType = 0;    // 0: in the bundle "base", 2: in "high", others: in a bundle of its own
        std::int16_t meshId = 0;
        std::int16_t materialId = 0;       // in the material database; 0: none
        std::uint8_t lightmapIndex = 0;    // 255: none
        std::int16_t lightmapScaleOffsetId = -1;
        std::uint8_t reflectionProbeUsage = 0, lightProbeUsage = 0;
        std::uint32_t renderingLayerMask = 0;
        std::uint8_t useCollider = 0;

        /// Mesh and material are loaded before the map is shown.
        bool IsHighPriority() const { return (renderingLayerMask & 1u << 15) != 0; }
    };
    struct EffectItem {
        TransformItem transform;
        std::uint8_t cullingDisType = 0;
        std::int32_t abNameStrId = -1, assetNameStrId = -1;
    };
    struct CameraItem {
        TransformItem transform;
        std::uint8_t enabled = 0, orthographic = 0;
        float orthographicSize = 0;
        std::uint8_t clearFlags = 0;
        std::int16_t colorId = -1;
        std::int32_t cullingMask = 0;
        float fieldOfView = 0, nearClipPlane = 0, farClipPlane = 0, depth = 0;
        std::uint8_t isMinimapCamera = 0;
        std::int32_t minimapTextureWidth = 0, minimapTextureHeight = 0;
        float minimapSnapEulerAnglesY = 0;
    };
    struct LightItem {
        TransformItem transform;
        std::uint8_t type = 0;
        std::int16_t colorId = -1;
        float intensity = 0;
        std::int32_t cullingMask = 0, renderingLayerMask = 0;
    };
    struct ReflectionProbeItem {
        TransformItem transform;
        std::int32_t guidStrId = -1;    // the cube map
        std::int32_t importance = 0;
        float intensity = 0, blendDistance = 0;
        std::int16_t sizeId = -1, centerId = -1;
    };
    struct LinkItem {
        std::int32_t nameStrId = -1;
        std::int16_t linkId = -1;
    };
    struct Environment {
        std::int16_t subtractiveShadowColorId = -1;
        std::int16_t ambientLightId = -1, ambientGroundColorId = -1, ambientEquatorColorId = -1, ambientSkyColorId = -1;
        std::uint8_t ambientMode = 0;
        float fogDensity = 0;
        std::int16_t fogColorId = -1;
        std::uint8_t fogMode = 0;
        float fogEndDistance = 0, fogStartDistance = 0;
        std::uint8_t isEnableFog = 0;
        float ambientIntensity = 0;
    };
    struct HeightFog {
        std::uint8_t isEnable = 0;
        std::int16_t heightColorId = -1;
        float fogDensity = 0, fogRate = 0, heightStart = 0, heightEnd = 0, heightRate = 0, depthStart = 0, depthEnd = 0,
              depthRate = 0;
    };

    std::vector<Vector3> float3Pool;
    std::vector<Vector4> float4Pool;
    std::string sceneName;
    std::int16_t shadowLightRotationId = -1;
    std::int32_t skyboxMeshGuidStrId = -1, skyboxTextureGuidStrId = -1, skyboxTextureGuidStrIdLod = -1;
    std::int32_t skyboxMainTextureSTId = -1;                                // scale and offset
    std::vector<std::int32_t> lightmapGuidStrIds, lightmapGuidStrIdsLod;    // one entry for each lightmap
    Environment environment;
    std::vector<RendererItem> renderers;
    std::vector<EffectItem> effects;
    std::vector<CameraItem> cameras;
    std::vector<LightItem> lights;
    std::vector<ReflectionProbeItem> reflectionProbes;
    HeightFog heightFog;
    std::vector<TransformItem> emptys;
    std::vector<LinkItem> links;

    /// Reads a map's file. Broken parts are logged, and are then empty or have default values.
    void ReadDataInBuffer(std::string_view file);

    // For an invalid index, or a vector with NaN or infinite values, these return a neutral value or `otherwise`.
    Vector3 GetVector(int float3Id, Vector3 otherwise = {}) const;
    Vector3 GetScale(int float3Id) const { return GetVector(float3Id, Vector3(1)); }
    Vector4 GetVector4(int float4Id, Vector4 otherwise = {}) const;
    Quaternion GetRotation(int float4Id) const;
    Color GetColor(int float4Id) const;
    /// The scale (x, y) and offset (z, w) of a texture or lightmap.
    Vector4 GetScaleOffset(int float4Id) const { return GetVector4(float4Id, {1, 1, 0, 0}); }

    /// Converts a number of the file to an enumeration of the engine, or returns `otherwise` if that has no such value.
    template <class E>
    static E Known(int number, E otherwise) {
        return EnumOf<E>().Takes(number) ? static_cast<E>(number) : otherwise;
    }

private:
    enum class SerializeID {
        VectorPool,
        EnvironmentData,
        CommonData,
        Renderers,
        Effects,
        Cameras,
        Lights,
        ReflectionProbes,
        HeightFog,
        Emptys,
        Links,
        Max
    };
    class Reader;
};

}    // namespace client

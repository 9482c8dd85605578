#pragma once

#include <memory>
#include <span>

#include "engine/base/Callback.h"
#include "engine/graphics/drawing/CommandBuffer.h"
#include "engine/graphics/drawing/CullingResults.h"

namespace engine {

/// In which order things are drawn. Later ones decide between equals of earlier ones, and last their order in the list.
enum class Sorting : std::uint8_t {
    None = 0,
    SortingLayer = 1,
    RenderQueue = 2,
    BackToFront = 4,
    RoughFrontToBack = 8,
    FewStateChanges = 16,
    CanvasOrder = 32,    // that of the list, which is there anyway
    Transparent = 23,
    Opaque = 59,
};

/// How objects are drawn: the pass of the first tag that their shader has, then that of the next one, and so on. Objects
/// whose shader has none of the tags are left out, also with an override material.
struct DrawSettings {
    std::span<const PassTag> tags;    // at most 8
    Sorting sorting = Sorting::Opaque;
    Ref<Material> overrideMaterial;    // instead of the objects' own
    int overridePass = 0;              // -1: all passes
    bool usesInstancing = true;
    bool usesLightmaps = true;
    bool usesLightIndices = false;    // "_ObjectLights": how many, then up to 7 numbers of lights
    bool isEveryFrame = false;        // then things whose shader is new may be missing for some frames, to keep those short
};

/// Which ones.
struct DrawFilter {
    int lowestQueue = 0, highestQueue = 5000;
    LayerMask layers;
    std::uint32_t renderingLayers = 0xFFFFFFFFu;
};

/// Carries out what a pipeline asks for, at once and in order.
///     context.BeginCamera(camera);
///     results.Find(CullingParameters::Of(camera));
///     context.Execute(*buffer);                      // binds a target, clears it, sets lights
///     context.DrawRenderers(results, settings, filter);
///     context.EndCamera();
class RenderContext {
public:
    RenderContext();
    ~RenderContext();

    /// Tells the listeners, and does `SetCamera`.
    void BeginCamera(Camera& camera);
    /// Named temporaries that buffers did not release go back to the pool.
    void EndCamera();
    static Event<Camera*>& CameraBegins();
    static Event<Camera*>& CameraEnds();

    /// Sets view, projection, "_WorldSpaceCameraPos" and "_ScreenParams", which way faces turn, and what `CameraTarget` means from
    /// now on.
    void SetCamera(Camera& camera);

    void Execute(const CommandBuffer& buffer);
    void DrawRenderers(const CullingResults& results, const DrawSettings& settings, const DrawFilter& filter,
                       const StateOverride& state = {});
    /// The casters in that view that are on one of the rendering layers, with the pass of that tag, into the bound target.
    /// The view itself is set with a buffer before.
    void DrawShadows(const CullingResults& results, const ShadowView& view, std::uint32_t renderingLayers,
                     PassTag tag = "ShadowCaster");
    /// A sky where nothing has been drawn yet: by default the camera's `Skybox`, or the scene's own. Its shader gets directions
    /// as positions and lays them behind everything.
    void DrawSky(const Ref<Material>& material);
    void DrawSky();
    /// What lies over all cameras.
    void DrawOverlays();

    /// The texture that an id means now, or null.
    Ref<Texture> Resolve(const TargetId& id) const;

private:
    std::unique_ptr<class CommandRunner> runner;
    std::unique_ptr<class ObjectDrawer> objects;
    CullingResults overlays;
};

}    // namespace engine

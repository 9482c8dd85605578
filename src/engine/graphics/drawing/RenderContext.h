#pragma once

#include <memory>
#include <span>

#include "engine/base/Callback.h"
#include "engine/graphics/drawing/CommandBuffer.h"
#include "engine/graphics/drawing/CullingResults.h"

namespace engine {

/// The criteria for the drawing order, the most important first. Objects that are equal in all of them keep the order of the
/// list.
enum class Sorting : std::uint8_t {
    None = 0,
    SortingLayer = 1,
    RenderQueue = 2,
    BackToFront = 4,
    RoughFrontToBack = 8,
    FewStateChanges = 16,
    CanvasOrder = 32,    // changes nothing: objects that are otherwise equal always keep the order of the list
    Transparent = 23,
    Opaque = 59,
};

/// How objects are drawn: with the pass for the first tag that their shader has, then with the pass for the next one, and so
/// on. Objects whose shader has none of the tags are left out, also with an override material.
struct DrawSettings {
    std::span<const PassTag> tags;    // at most 8
    Sorting sorting = Sorting::Opaque;
    Ref<Material> overrideMaterial;    // instead of the objects' own
    int overridePass = 0;              // -1: all passes
    bool usesInstancing = true;
    bool usesLightmaps = true;
    bool usesLightIndices = false;    // sets "_ObjectLights": a bit for each light that reaches the object
    bool isEveryFrame = false;        // objects with a new shader may be missing for some frames, so that no frame takes long
};

/// Which objects are drawn.
struct DrawFilter {
    int lowestQueue = 0, highestQueue = 5000;
    LayerMask layers;
    std::uint32_t renderingLayers = 0xFFFFFFFFu;
    // Objects on one of the `hiddenLayers` are left out, unless they are also on one of the `shownLayers`.
    std::uint32_t hiddenLayers = 0, shownLayers = 0;
};

/// Carries out the calls of a pipeline, at once and in order.
///     context.BeginCamera(camera);
///     results.Find(CullingParameters::Of(camera));
///     context.Execute(*buffer);                      // binds a target, clears it, sets lights
///     context.DrawRenderers(results, settings, filter);
///     context.EndCamera();
class RenderContext {
public:
    RenderContext();
    ~RenderContext();

    /// Notifies the listeners of `CameraBegins`, then calls `SetCamera`.
    void BeginCamera(Camera& camera);
    /// Returns all named temporaries that buffers did not release, then notifies the listeners of `CameraEnds`.
    void EndCamera();
    static Event<Camera*>& CameraBegins();
    static Event<Camera*>& CameraEnds();

    /// Sets view, projection, "_WorldSpaceCameraPos", "_ScreenParams" and the winding order. `CameraTarget` then means the
    /// target of this camera.
    void SetCamera(Camera& camera);

    void Execute(const CommandBuffer& buffer);
    void DrawRenderers(const CullingResults& results, const DrawSettings& settings, const DrawFilter& filter,
                       const StateOverride& state = {});
    /// Draws the shadow casters in that view into the bound target, with the pass that has the tag. Set view and projection with
    /// a command buffer first.
    void DrawShadows(const CullingResults& results, const ShadowView& view, const DrawFilter& filter,
                     PassTag tag = "ShadowCaster");
    /// Draws a sky where nothing has been drawn yet: by default the camera's `Skybox`, or the scene's own. Its shader gets
    /// directions as positions and must place them behind everything.
    void DrawSky(const Ref<Material>& material);
    void DrawSky();
    /// Draws the overlays, which are on top of all cameras.
    void DrawOverlays();

    /// The texture that an id refers to now, or null.
    Ref<Texture> Resolve(const TargetId& id) const;

private:
    std::unique_ptr<class CommandRunner> runner;
    std::unique_ptr<class ObjectDrawer> objects;
    CullingResults overlays;
};

}    // namespace engine

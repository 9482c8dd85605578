#pragma once

#include "render/pipeline/PipelineContext.h"

namespace client {

/// A range of material queues, both ends included.
struct RenderQueueRange {
    int lowest, highest;
};
inline constexpr RenderQueueRange opaqueQueues{0, 2500}, transparentQueues{2501, 5000};

/// Renderers of the middle level of detail are drawn separately only if the settings say so.
inline constexpr RenderingLayerMask anyLod = RenderingLayerMask::Default | RenderingLayerMask::DefaultMidLod;

/// Selects some of the objects that the current camera sees, and says how to draw them.
struct ObjectDraw {
    RenderQueueRange queues;
    LayerMask objects;
    RenderingLayerMask layers;
    std::span<const PassTag> tags;
    Sorting sorting = Sorting::Opaque;
    Ref<Material> overrideMaterial;
    int overridePass = 0;    // -1: all passes
    StateOverride state;
    bool hasObjectData = true;    // lightmaps and lights
};

/// Functions that all drawing steps of the pipeline share.
///     static const std::array tags{PassTags::Forward, PassTags::DefaultUnlit};
///     RenderPipelineUtil::DrawObjects(context, {.queues = opaqueQueues,
///                                               .objects = context.camera->cullingMask,
///                                               .layers = RenderingLayerMask::Default,
///                                               .tags = tags});
class RenderPipelineUtil {
public:
    // Set by profiling tools: draw all opaque or all transparent objects with these. `overdrawMaterial` applies to the main
    // camera.
    static inline Ref<Material> overrideOpaqueMaterial, overrideTransparentMaterial, overdrawMaterial;

    /// The index of the scene's sun, or else of the brightest directional light; -1 if there is neither.
    static int GetMainLightIndex(const PipelineContext& pipelineContext);
    /// The tags must live until the draw. Objects are drawn with each pass of their shader that has one of the tags, in the order
    /// of the tags.
    static DrawSettings CreateDrawRules(const PipelineContext& pipelineContext, std::span<const PassTag> passTagList,
                                        Sorting sortRules);
    /// If the mask includes `Default`, this adds the layers that are limited to certain quality levels and visible at the current
    /// one. Objects that the current level hides are always left out.
    static DrawFilter CreateFilterRules(const PipelineContext& pipelineContext, RenderQueueRange range, LayerMask layerMask,
                                        RenderingLayerMask renderingLayerMask);
    static void DrawObjects(PipelineContext& pipelineContext, const ObjectDraw& draw);
    /// Finds what the current camera sees.
    static void GetCullingResults(PipelineContext& pipelineContext, bool isSimpleCull, CullingResults& results);

    /// Copies a texture to the screen or to the camera's target. Without a material it is a plain copy.
    static void BlitToBackBuffer(PipelineContext& pipelineContext, CommandBuffer& cmd, const TargetId& colorRT,
                                 const Ref<Material>& material);
    /// Draws a texture over the bound target.
    static void BlitInDrawMesh(PipelineContext& pipelineContext, CommandBuffer& cmd, const TargetId& colorRT,
                               const Ref<Material>& material);
    static void SetKeyword(PipelineContext& pipelineContext, std::string_view cmdName, Keyword keyword, bool value);

    // Only an editor would exchange shaders, so these do nothing.
    static void TryUseEditorShaderInEditorAbMode(SceneObject&) {}
    static void TryUseEditorShaderInEditorAbMode(Material&) {}
    static const Ref<Shader>& TryUseRuntimeShaderOrEditorShader(const Ref<Shader>& shader) { return shader; }

    static void SetOverrideMaterial(const Ref<Material>& opaqueMaterial, const Ref<Material>& transparentMaterial);
    static void SetOverdrawMaterial(const Ref<Material>& material);
};

struct DrawingUtil {
    /// A quad that covers the whole target, from -1 to 1.
    static Ref<Mesh> fullscreenMesh();
};

}    // namespace client

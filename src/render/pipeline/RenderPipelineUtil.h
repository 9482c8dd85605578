#pragma once

#include "render/pipeline/PipelineContext.h"

namespace client {

/// Queues of materials, both ends included.
struct RenderQueueRange {
    int lowest, highest;
};
inline constexpr RenderQueueRange opaqueQueues{0, 2500}, transparentQueues{2501, 5000};

/// Renderers of the middle level of detail have draws of their own only where the settings want that.
inline constexpr RenderingLayerMask anyLod = RenderingLayerMask::Default | RenderingLayerMask::DefaultMidLod;

/// Some of the objects that the current camera sees, and how to draw them.
struct ObjectDraw {
    RenderQueueRange queues;
    LayerMask objects;
    RenderingLayerMask layers;
    std::span<const PassTag> tags;
    Sorting sorting = Sorting::Opaque;
    Ref<Material> overrideMaterial;
    int overridePass = 0;    // -1: all
    StateOverride state;
    bool hasObjectData = true;    // lightmaps and lights
};

/// What every drawing step of the pipeline shares.
///     static const std::array tags{PassTags::Forward, PassTags::DefaultUnlit};
///     RenderPipelineUtil::DrawObjects(context, {.queues = opaqueQueues,
///                                               .objects = context.camera->cullingMask,
///                                               .layers = RenderingLayerMask::Default,
///                                               .tags = tags});
class RenderPipelineUtil {
public:
    // Set by the profiling tools: everything opaque, or transparent, is drawn with it; `overdrawMaterial` serves the main camera.
    static inline Ref<Material> overrideOpaqueMaterial, overrideTransparentMaterial, overdrawMaterial;

    /// The scene's sun, else the brightest directional light; -1 without any.
    static int GetMainLightIndex(const PipelineContext& pipelineContext);
    /// The tags must live until the draw. Objects are drawn with the pass of each tag that their shader has, in this order.
    static DrawSettings CreateDrawRules(const PipelineContext& pipelineContext, std::span<const PassTag> passTagList,
                                        Sorting sortRules);
    /// Where `Default` is asked for, the layers of better quality that the current level shows come along.
    static DrawFilter CreateFilterRules(const PipelineContext& pipelineContext, RenderQueueRange range, LayerMask layerMask,
                                        RenderingLayerMask renderingLayerMask);
    static void DrawObjects(PipelineContext& pipelineContext, const ObjectDraw& draw);
    /// What the current camera sees.
    static void GetCullingResults(PipelineContext& pipelineContext, bool isSimpleCull, CullingResults& results);

    /// Copies a texture to the screen, or whatever the camera draws to. Without a material it is a plain copy.
    static void BlitToBackBuffer(PipelineContext& pipelineContext, CommandBuffer& cmd, const TargetId& colorRT,
                                 const Ref<Material>& material);
    /// Draws a texture over the bound target.
    static void BlitInDrawMesh(PipelineContext& pipelineContext, CommandBuffer& cmd, const TargetId& colorRT,
                               const Ref<Material>& material);
    static void SetKeyword(PipelineContext& pipelineContext, std::string_view cmdName, Keyword keyword, bool value);

    // Shaders stay what they are outside of the editor.
    static void TryUseEditorShaderInEditorAbMode(SceneObject&) {}
    static void TryUseEditorShaderInEditorAbMode(Material&) {}
    static const Ref<Shader>& TryUseRuntimeShaderOrEditorShader(const Ref<Shader>& shader) { return shader; }

    static void SetOverrideMaterial(const Ref<Material>& opaqueMaterial, const Ref<Material>& transparentMaterial);
    static void SetOverdrawMaterial(const Ref<Material>& material);
};

struct DrawingUtil {
    /// The quad that covers a target, from -1 to 1.
    static Ref<Mesh> fullscreenMesh();
};

}    // namespace client

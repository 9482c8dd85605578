#pragma once

#include <array>
#include <vector>

#include "render/features/DrawPass.h"
#include "render/features/EarlyDrawPass.h"
#include "render/light/ForwardLight.h"
#include "render/light/MainShadowmap.h"
#include "render/pipeline/DepthMap.h"
#include "render/pipeline/PipelineContext.h"
#include "render/pipeline/ShaderConstants.h"
#include "render/post/PostProcessing.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// Draws the frame in fixed steps. All steps run at each of the six points of `ProcessStep`, always in the same order.
///     render.MonitorRenderBegin(context, cameras);
///     for (Camera* camera : cameras) { render.CameraRenderBegin(*camera); render.CameraRender(); render.CameraRenderEnd(); }
///     render.MonitorRenderEnd();
class ForwardRender {
public:
    explicit ForwardRender(const Ref<QevRenderPipelineAsset>& asset);

    void MonitorRenderBegin(RenderContext& context, std::span<Camera* const> cameras);
    void CameraRenderBegin(Camera& camera);
    void CameraRender();
    void CameraRenderEnd() { Execute(ProcessStep::CamerRenderEnd); }
    void MonitorRenderEnd();
    void Dispose();

private:
    struct PipelineExecuteItem {
        IExecute* execute;
        const char* name;
    };

    void Execute(ProcessStep processStep);
    AttributeFlag FindAttributeFlags();
    AttributeFlag FlagsFrom(int camera) const;

    PipelineContext pipelineContext;
    std::vector<AttributeFlag> attributeFlags;    // what each camera of the frame needs

    ShaderConstants shaderConstants;
    RenderTarget renderTarget;
    ForwardLight forwardLight;
    MainShadowmap mainShadowmap;
    EarlyDrawPass earlyDrawPass;
    DepthMap depthMap;
    DrawPass drawPass{depthMap, mainShadowmap};
    PostProcessing postProcessing;
    const std::array<PipelineExecuteItem, 11> executeList;
};

}    // namespace client

/*
 * Brings up the render engine around a pipeline asset and takes both down in reverse, so a test
 * only has to change `modules` or `asset` and use `camera`.
 */
#pragma once

#include "engine/graphics/GraphicsFixture.h"
#include "render/features/DescribeFeatures.h"
#include "render/kernel/DescribeKernel.h"
#include "render/kernel/SRPEngine.h"
#include "render/optimize/DescribeOptimize.h"
#include "render/pipeline/DescribePipeline.h"
#include "render/settings/QevRenderPipelineAsset.h"

namespace client {

/// Runs the render engine without output, with settings that the test may change.
class SilentPipelineFixture : public GraphicsFixture {
protected:
    SilentPipelineFixture() : GraphicsFixture(true) {
        DescribeKernel();
        DescribePipeline();
        DescribeFeatures();
        DescribeOptimize();
        // The types are described before the engine starts, and the asset becomes active only once
        // it runs.
        SRPEngine::StartUpEngine();
        RenderPipelineAsset::SetActive(asset);
    }
    ~SilentPipelineFixture() override {
        RenderPipelineAsset::SetActive(nullptr);
        SRPEngine::DisposeEngine();
    }

    Ref<QevRenderPipelineAsset> asset = MakeAsset<QevRenderPipelineAsset>();
    // Refers into `asset`, so it must be declared after it.
    ModulesSetting& modules = *asset->modulesSetting;
    Camera& camera = AddCamera();
};

}    // namespace client

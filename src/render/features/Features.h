#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/graphics/components/Camera.h"
#include "render/features/IFeature.h"
#include "render/kernel/RenderService.h"

namespace client {

class ISkybox;

/// The render features: they run at the events of a camera's frame, in the order in which they were added.
///     Features::Instance().AddFeature(this, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques, true);
///     ...
///     Features::Instance().RemoveFeature(this);
/// One without a name runs only where the pipeline's feature profile lists its class, one with a name only where the
/// feature settings switch that on; `ignoreQualityCheck` spares it both. What is added or removed from inside a feature
/// counts from the next frame on.
class Features final : public RenderService<Features>, public IExecute {
public:
    // For the cameras with one of these tags, or for one camera. A feature can be added once for each event.
    void AddFeature(IFeature* feature, CameraTagFlag cameraTagFlag, PassEvent passEvent, bool isRunInEditor,
                    IFeatureTrigger* featureTrigger = nullptr, bool ignoreQualityCheck = false);
    void AddFeature(IFeature* feature, CameraTagFlag cameraTagFlag, PassEvent passEvent, const std::string& featureName,
                    bool isRunInEditor, IFeatureTrigger* featureTrigger = nullptr);
    void AddFeature(IFeature* feature, Camera* camera, PassEvent passEvent, bool isRunInEditor,
                    IFeatureTrigger* featureTrigger = nullptr);
    /// From all events.
    void RemoveFeature(IFeature* feature);

    /// Null: the scene's own. It stays over a restart of the game.
    void SetOverrideSkybox(ISkybox* skybox) { overrideSkybox = skybox; }
    ISkybox* GetOVerrideSkybox() const { return overrideSkybox; }

    void Execute(PassEvent passEvent, PipelineContext& pipelineContext);
    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    /// All that the features of the current camera need from it.
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext);

private:
    friend class IFeature;

    struct FeatureItem {
        IFeature* feature = nullptr;    // null: it is gone
        PassEvent passEvent = PassEvent::BeforeEarlyDrawPass;
        CameraTagFlag cameraTagFlag = CameraTagFlag::None;
        Ref<Camera> camera;
        bool isMainCamera = false;    // the camera was the main one; then it serves later main cameras too
        bool isRunInEditor = false;
        bool ignoreQualityCheck = false;
        std::string featureName;
        IFeatureTrigger* featureTrigger = nullptr;
        std::optional<bool> triggerAnswer;    // of this frame
    };
    class Execution;

    void OnInitialize() override;
    void Add(FeatureItem item);
    void Forget(IFeature& feature);
    void ApplyWaiting();
    static bool IsServing(const FeatureItem& item, const PipelineContext& pipelineContext);
    static bool IsQualityEnable(const FeatureItem& item, const PipelineContext& pipelineContext);
    static bool IsTrigger(FeatureItem& item, PipelineContext& pipelineContext);
    static bool IsMatching(FeatureItem& item, PipelineContext& pipelineContext);

    std::vector<FeatureItem> linkList, waitAddLinkList;
    std::vector<IFeature*> waitDelLinkList;
    std::vector<std::string_view> singleTypes;    // that have run at the current event
    bool isFeaturesExecuing = false;
    ISkybox* overrideSkybox = nullptr;
};

}    // namespace client

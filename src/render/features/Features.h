#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/graphics/components/Camera.h"
#include "render/features/IFeature.h"
#include "render/kernel/RenderService.h"

namespace client {

class ISkybox;

/// The render features. They run at the events of a camera's frame, in the order in which they were added.
///     Features::Instance().AddFeature(this, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques, true);
///     ...
///     Features::Instance().RemoveFeature(this);
/// A feature without a name runs only if the pipeline's feature profile lists its class. A feature with a name runs only if the
/// feature settings enable that name. `ignoreQualityCheck` skips both checks. While features run, additions and removals are put
/// off until the next frame.
class Features final : public RenderService<Features>, public IExecute {
public:
    // For all cameras with one of these tags, or for a single camera. A feature can be added once for each event.
    void AddFeature(IFeature* feature, CameraTagFlag cameraTagFlag, PassEvent passEvent, bool isRunInEditor,
                    IFeatureTrigger* featureTrigger = nullptr, bool ignoreQualityCheck = false);
    void AddFeature(IFeature* feature, CameraTagFlag cameraTagFlag, PassEvent passEvent, const std::string& featureName,
                    bool isRunInEditor, IFeatureTrigger* featureTrigger = nullptr);
    void AddFeature(IFeature* feature, Camera* camera, PassEvent passEvent, bool isRunInEditor,
                    IFeatureTrigger* featureTrigger = nullptr);
    /// Removes the feature from all events.
    void RemoveFeature(IFeature* feature);

    /// Draws this sky instead of the scene's own. Of several skies that are ready, the last one added is drawn, such as that of a
    /// cutscene. Adding one again changes nothing. The skies outlive a restart of the game.
    void AddOverrideSkybox(ISkybox& skybox);
    void RemoveOverrideSkybox(ISkybox& skybox) { std::erase(overrideSkyboxes, &skybox); }
    /// The sky to draw; null: the scene's own.
    ISkybox* GetOVerrideSkybox() const;

    void Execute(PassEvent passEvent, PipelineContext& pipelineContext);
    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    /// Whether any feature runs for the current camera at this event.
    bool HasFeatureAt(PassEvent passEvent, PipelineContext& pipelineContext);
    /// Everything that the features of the current camera need from it.
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext);

private:
    friend class IFeature;

    struct FeatureItem {
        IFeature* feature = nullptr;    // null: the feature was removed
        PassEvent passEvent = PassEvent::BeforeEarlyDrawPass;
        CameraTagFlag cameraTagFlag = CameraTagFlag::None;
        Ref<Camera> camera;
        bool isMainCamera = false;    // `camera` was the main camera, so the feature also runs for later main cameras
        bool isRunInEditor = false;
        bool ignoreQualityCheck = false;
        std::string featureName;
        IFeatureTrigger* featureTrigger = nullptr;
        std::optional<bool> triggerAnswer;    // valid for this frame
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
    std::vector<std::string_view> singleTypes;    // single types that have already run at the current event
    bool isFeaturesExecuing = false;
    std::vector<ISkybox*> overrideSkyboxes;    // the last one that is ready is drawn
};

}    // namespace client

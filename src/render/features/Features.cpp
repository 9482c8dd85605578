/*
 * Keeps the registered render features and runs those that fit the current camera. Additions and
 * removals change linkList directly while nothing runs; while an Execution object exists they go
 * to waiting lists, which ApplyWaiting merges at the begin and end steps of a monitor's render.
 * Each run walks linkList in order and filters it by quality settings and, where a camera is
 * concerned, by camera and trigger. The lists hold plain pointers, which the destructors of
 * IFeature and ISkybox take out.
 */
#include "render/features/Features.h"

#include <algorithm>
#include <iterator>

#include "engine/base/Log.h"
#include "render/features/ISkybox.h"
#include "render/pipeline/Cameras.h"
#include "render/pipeline/PipelineContext.h"

namespace client {

// The derived part is already destroyed at this point, so Forget may use only the address and must
// not call the feature.
IFeature::~IFeature() { Features::Instance().Forget(*this); }

ISkybox::~ISkybox() { Features::Instance().RemoveOverrideSkybox(*this); }

/// While an instance exists, the list of registrations does not change. The destructor also runs if a feature throws.
class Features::Execution {
public:
    // Runs can nest, for example when a feature calls HasFeatureAt. The old flag is kept so that
    // the end of the inner run does not unlock the list for the outer one.
    explicit Execution(Features& features)
        : features(features),
          wasExecuting(std::exchange(features.isFeaturesExecuing, true)),
          singleCount(features.singleTypes.size()) {}
    ~Execution() {
        features.isFeaturesExecuing = wasExecuting;
        features.singleTypes.resize(singleCount);
    }
    /// Returns false if a feature of the same type has already run.
    bool IsFirst(std::string_view type) {
        std::vector<std::string_view>& types = features.singleTypes;
        // Only the types added by this run are searched. Example: if an outer run has recorded 2
        // types, the inner one starts at index 2, and its destructor cuts the list back to 2.
        if (std::find(types.begin() + singleCount, types.end(), type) != types.end()) return false;
        types.push_back(type);
        return true;
    }

private:
    Features& features;
    bool wasExecuting;
    std::size_t singleCount;
};

void Features::OnInitialize() {
    linkList.clear();
    waitAddLinkList.clear();
    waitDelLinkList.clear();
}

// ---- Registration ------------------------------------------------------------------------------------------------

void Features::AddFeature(IFeature* feature, CameraTagFlag cameraTagFlag, PassEvent passEvent, bool isRunInEditor,
                          IFeatureTrigger* featureTrigger, bool ignoreQualityCheck) {
    Add({.feature = feature,
         .passEvent = passEvent,
         .cameraTagFlag = cameraTagFlag,
         .isRunInEditor = isRunInEditor,
         .ignoreQualityCheck = ignoreQualityCheck,
         .featureTrigger = featureTrigger});
}

void Features::AddFeature(IFeature* feature, CameraTagFlag cameraTagFlag, PassEvent passEvent, const std::string& featureName,
                          bool isRunInEditor, IFeatureTrigger* featureTrigger) {
    Add({.feature = feature,
         .passEvent = passEvent,
         .cameraTagFlag = cameraTagFlag,
         .isRunInEditor = isRunInEditor,
         .featureName = featureName,
         .featureTrigger = featureTrigger});
}

void Features::AddFeature(IFeature* feature, Camera* camera, PassEvent passEvent, bool isRunInEditor,
                          IFeatureTrigger* featureTrigger) {
    if (!camera) return Log::Error("[Features] camera 不存在，考虑改用带CameraTagFlag 参数的AddFeature接口");
    Add({.feature = feature,
         .passEvent = passEvent,
         .camera = camera,
         .isMainCamera = camera == Cameras::mainCamera(),
         .isRunInEditor = isRunInEditor,
         .featureTrigger = featureTrigger});
}

void Features::Add(FeatureItem item) {
    if (!item.feature) return Log::Error("[Features] AddFeature，feauter is null");
    const auto isKnownIn = [&](const std::vector<FeatureItem>& list) {
        return std::any_of(list.begin(), list.end(), [&](const FeatureItem& other) {
            return other.feature == item.feature && other.passEvent == item.passEvent;
        });
    };
    // A feature removed during a run is still in linkList. That old entry must not count as a
    // duplicate, or the feature could not be removed and added again within one run.
    const bool isLeaving = std::find(waitDelLinkList.begin(), waitDelLinkList.end(), item.feature) != waitDelLinkList.end();
    if ((!isLeaving && isKnownIn(linkList)) || isKnownIn(waitAddLinkList))
        return Log::Error("[Features] AddFeature，不允许重复添加Feature到同个pass中");
    // If the feature is still waiting to be removed, it must be added after that.
    (isFeaturesExecuing || isLeaving ? waitAddLinkList : linkList).push_back(std::move(item));
}

void Features::RemoveFeature(IFeature* feature) {
    const auto isItsOwn = [&](const FeatureItem& item) { return item.feature == feature; };
    // Waiting additions can be dropped even during a run, because no run walks that list.
    std::erase_if(waitAddLinkList, isItsOwn);
    if (isFeaturesExecuing)
        waitDelLinkList.push_back(feature);
    else
        std::erase_if(linkList, isItsOwn);
}

void Features::Forget(IFeature& feature) {
    RemoveFeature(&feature);
    // The address must not stay in the waiting list: a new feature could be created at the same
    // address and would then be removed by mistake.
    std::erase(waitDelLinkList, &feature);
    // During a run the entries cannot be erased, so they are emptied. IsQualityEnable skips them
    // and ApplyWaiting erases them later.
    for (FeatureItem& item : linkList)
        if (item.feature == &feature) item.feature = nullptr;
}

void Features::ApplyWaiting() {
    // Removals come before additions. The other way round, a feature that was removed and added
    // again would lose its new entry too.
    std::erase_if(linkList, [&](const FeatureItem& item) {
        return !item.feature || std::find(waitDelLinkList.begin(), waitDelLinkList.end(), item.feature) != waitDelLinkList.end();
    });
    waitDelLinkList.clear();
    std::move(waitAddLinkList.begin(), waitAddLinkList.end(), std::back_inserter(linkList));
    waitAddLinkList.clear();
    // Clears the remembered answers, so each trigger is asked again when next needed.
    for (FeatureItem& item : linkList) item.triggerAnswer.reset();
}

void Features::AddOverrideSkybox(ISkybox& skybox) {
    if (std::find(overrideSkyboxes.begin(), overrideSkyboxes.end(), &skybox) == overrideSkyboxes.end())
        overrideSkyboxes.push_back(&skybox);
}

ISkybox* Features::GetOVerrideSkybox() const {
    // Searched from the back, so a sky that is not ready gives way to the one added before it.
    for (auto sky = overrideSkyboxes.rbegin(); sky != overrideSkyboxes.rend(); ++sky)
        if ((*sky)->IsReady()) return *sky;
    return nullptr;
}

// ---- Which features run ------------------------------------------------------------------------------------------

bool Features::IsServing(const FeatureItem& item, const PipelineContext& pipelineContext) {
    // A portrait of the world may have the same tag. It must not replace the picture of the screen, for example in a snapshot.
    const bool isNextMainCamera = item.isMainCamera && pipelineContext.isMainCamera && !pipelineContext.camera->target;
    // One match is enough: the camera itself, a later main camera, the editor's camera, or a
    // shared tag.
    return (item.camera && item.camera == pipelineContext.camera) || isNextMainCamera ||
           (item.isRunInEditor && pipelineContext.isEditModeCamera) || Has(item.cameraTagFlag, FlagOf(pipelineContext.cameraTag));
}

bool Features::IsQualityEnable(const FeatureItem& item, const PipelineContext& pipelineContext) {
    if (!item.feature) return false;
    if (item.ignoreQualityCheck) return true;
    // A name takes the place of the check by type. If the settings needed for either check are
    // missing, the feature does not run.
    if (!item.featureName.empty())
        return pipelineContext.featuresSetting && pipelineContext.featuresSetting->IsQualityEnable(item.featureName);
    return pipelineContext.srpFeaturesSettings &&
           pipelineContext.srpFeaturesSettings->IsQualityEnable(item.feature->GetFeatureType());
}

bool Features::IsTrigger(FeatureItem& item, PipelineContext& pipelineContext) {
    if (!item.featureTrigger) return true;
    // The trigger is asked once per registration. Its answer then holds for later events and
    // cameras until ApplyWaiting clears it.
    if (!item.triggerAnswer) item.triggerAnswer = item.featureTrigger->OnCheckTrigger(pipelineContext);
    return *item.triggerAnswer;
}

bool Features::IsMatching(FeatureItem& item, PipelineContext& pipelineContext) {
    // The order matters: the quality check rejects emptied entries before their trigger is used,
    // and a trigger is asked only if the other checks pass.
    return IsServing(item, pipelineContext) && IsQualityEnable(item, pipelineContext) && IsTrigger(item, pipelineContext);
}

// ---- Running them ------------------------------------------------------------------------------------------------

void Features::Execute(PassEvent passEvent, PipelineContext& pipelineContext) {
    Execution execution(*this);
    for (FeatureItem& item : linkList) {
        if (item.passEvent != passEvent || !IsMatching(item, pipelineContext)) continue;
        // Of the matching features of one type that carry this flag, only the first in the list
        // runs at this event.
        const bool isSingle = Has(item.feature->GetAttributeFlag(pipelineContext), AttributeFlag::SingleInPassEvent);
        if (!isSingle || execution.IsFirst(item.feature->GetFeatureType())) item.feature->Execute(passEvent, pipelineContext);
    }
}

void Features::Execute(ProcessStep processStep, PipelineContext& pipelineContext) {
    // Still needed if the last frame ended with an exception.
    if (processStep == ProcessStep::MonitorRenderBegin) ApplyWaiting();
    // Only these three steps belong to a camera. At other steps the camera and trigger checks are
    // left out, and the quality check alone decides.
    const bool isOfCamera = processStep == ProcessStep::CameraRenderBegin || processStep == ProcessStep::CamerRender ||
                            processStep == ProcessStep::CamerRenderEnd;
    {
        // The inner block ends this object before ApplyWaiting changes the list.
        const Execution execution(*this);
        for (FeatureItem& item : linkList)
            if (isOfCamera ? IsMatching(item, pipelineContext) : IsQualityEnable(item, pipelineContext))
                item.feature->Execute(processStep, pipelineContext);
    }
    if (processStep == ProcessStep::MonitorRenderEnd) ApplyWaiting();
}

bool Features::HasFeatureAt(PassEvent passEvent, PipelineContext& pipelineContext) {
    // IsMatching may call a trigger, and that trigger may add or remove features, so the list is
    // held still here as well.
    const Execution execution(*this);
    return std::any_of(linkList.begin(), linkList.end(),
                       [&](FeatureItem& item) { return item.passEvent == passEvent && IsMatching(item, pipelineContext); });
}

// Combines the flags of matching features at all events, not just one. If none match, the result
// is None.
AttributeFlag Features::GetAttributeFlag(PipelineContext& pipelineContext) {
    const Execution execution(*this);
    AttributeFlag flags = AttributeFlag::None;
    for (FeatureItem& item : linkList)
        if (IsMatching(item, pipelineContext)) flags |= item.feature->GetAttributeFlag(pipelineContext);
    return flags;
}

}    // namespace client

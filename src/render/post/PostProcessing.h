#pragma once

#include "engine/object/SceneObject.h"
#include "render/post/BloomPost.h"
#include "render/post/UberPost.h"

namespace client {

/// The last step of a camera: applies effects to its finished picture, as set by the volumes around it. Only cameras with a
/// volume on their own object have effects, and only those that the pipeline settings allow for this kind of camera.
class PostProcessing final : public IExecute {
public:
    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext);

    static bool IsOpen(const PipelineContext& pipelineContext);
    /// The settings of an effect in the camera's own volume; null if it has none.
    template <class T>
    static std::shared_ptr<T> GetProfileComponent(const Ref<Camera>& camera) {
        const Volume* volume = camera ? camera->owner.GetComponent<Volume>() : nullptr;
        return volume && volume->profile ? volume->profile->Find<T>() : nullptr;
    }

private:
    void BlendVolumes(const PipelineContext& pipelineContext);

    UberData uberData;
    VolumeStack volumes;
    BloomPost bloomPost{uberData, volumes};
    UberPost uberPost{uberData};
};

}    // namespace client

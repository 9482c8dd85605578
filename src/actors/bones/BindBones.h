#pragma once

#include <string>
#include <vector>

#include "actors/render/PlaneTest.h"
#include "core/Client.h"
#include "engine/object/Transform.h"

namespace client {

class ActorAnimController;
class ActorRender;
class Bones;

/// Stands on the body of a figure and lends its bones to the parts that it wears. Body and parts show in the same frame, once
/// all of them are there.
///     figure:UseBoneOptimize(true)    -- from then on it moves without an object for each bone, whenever it can
///     figure.OpenCullingTest = true   -- it stands still while the main camera does not see it
/// Removing and restoring the objects is costly, so all figures together do it about once a frame.
class BindBones final : public Component {
public:
    static void Describe();

    enum class State { None = 0, WaitOptimize = 1, Optimizing = 2, Optimized = 3, Deoptimizing = 4 };

    // From the template. Texts are numbers in `StringPool`.
    std::vector<Ref<Transform>> allBones;
    std::vector<int> keptTransformStrIds;    // names of bones that always are objects
    std::vector<int> allBonesPathStrIds;     // below this object; negative for the object itself

    void UseBoneOptimize(bool isUsed);
    bool GetOpenCullingTest() const { return openCullingTest; }
    void SetOpenCullingTest(bool isOpen);
    /// Null, with a line in the log, when there is none.
    Transform* GetBoneByIndex(int index);
    State GetState() const { return state; }

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    friend class Bones;

    void AddBones(Bones& part);
    void RemoveBones(Bones& part);
    void AddActorRender(ActorRender& part);
    void RemoveActorRender(ActorRender& part);
    void UpdateRenderVisible();
    template <class Call>
    void ForEachPart(Call call);

    void WaitOptimize();
    void StartWaiting(State newState);
    void StopWaiting();
    void OptimizeBones();
    void DeOptimizeBones();
    void LookWhetherSeen();
    void CullChanged();

    State state = State::None;
    std::vector<std::string> keptTransforms;
    Ref<ActorAnimController> animator;
    Ref<ActorRender> actorRender;
    std::vector<Ref<ActorRender>> actorRenders;
    std::vector<Ref<Bones>> boneList;
    bool isNeedCalcVisible = false;
    static int totalWaitPlaneTestCount;    // enabled figures that look whether the camera sees them
    PlaneTest planeTest{totalWaitPlaneTestCount};
    bool openCullingTest = false, isPassPlaneTest = true;
    bool useBoneOptimize = false;
    float nextOptimzeTime = 0;      // seconds
    int optimizeWaitCounter = 0;    // frames
    bool isWaitCounted = false;
};

}    // namespace client

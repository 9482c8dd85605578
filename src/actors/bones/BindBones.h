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

/// A component of a figure's body that lends the body's bones to the parts that the figure wears. Body and parts appear in the
/// same frame, once all of them are loaded.
///     figure:UseBoneOptimize(true)    -- removes the scene objects of the bones whenever possible
///     figure.OpenCullingTest = true   -- stops the animation while the main camera does not see the figure
/// Removing and restoring the objects is costly, so only about one figure does it in a frame.
class BindBones final : public Component {
public:
    static void Describe();

    enum class State { None = 0, WaitOptimize = 1, Optimizing = 2, Optimized = 3, Deoptimizing = 4 };

    // Loaded with the template. Texts are numbers in `StringPool`.
    std::vector<Ref<Transform>> allBones;
    std::vector<int> keptTransformStrIds;    // names of bones that always keep their objects
    std::vector<int> allBonesPathStrIds;     // paths relative to this object; negative for the object itself

    void UseBoneOptimize(bool isUsed);
    bool GetOpenCullingTest() const { return openCullingTest; }
    void SetOpenCullingTest(bool isOpen);
    /// Returns null and logs an error if there is no such bone.
    Transform* GetBoneByIndex(int index);
    State GetState() const { return state; }

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnLateFrame() override;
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
    void TestVisibility();
    void CullChanged();

    State state = State::None;
    std::vector<std::string> keptTransforms;
    Ref<ActorAnimController> animator;
    Ref<ActorRender> actorRender;
    std::vector<Ref<ActorRender>> actorRenders;
    std::vector<Ref<Bones>> boneList;
    bool isNeedCalcVisible = false;
    static int totalWaitPlaneTestCount;    // enabled figures that test whether the camera sees them
    PlaneTest planeTest{totalWaitPlaneTestCount};
    bool openCullingTest = false, isPassPlaneTest = true;
    bool useBoneOptimize = false;
    float nextOptimzeTime = 0;      // seconds
    int optimizeWaitCounter = 0;    // frames
    bool isWaitCounted = false;
};

}    // namespace client

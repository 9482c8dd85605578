#pragma once

#include "actors/bones/BonesIndex.h"
#include "engine/graphics/components/SkinnedMeshRenderer.h"

namespace client {

class ActorRender;
class BindBones;

/// A component of a part that a figure can wear, such as a coat: a skin without a skeleton of its own. It moves with the figure's
/// bones:
///     coat:GetComponent("Bones"):BindBones(hero:GetComponent("BindBones"))
class Bones final : public Component {
public:
    static void Describe();

    Ref<BonesIndex> bonesIndex;
    Ref<SkinnedMeshRenderer> skinnedMeshRenderer;

    /// Binds as soon as the figure's bones are available, which can take some frames if its skeleton is optimised.
    void BindBones(client::BindBones* figure);
    /// Also hides the part.
    void UnBindBones();

    void OnDestroyed() override;

private:
    friend class client::BindBones;

    void ExcuteBind();

    bool isBound = false;                         // the renderer uses the figure's bones, in an array from a pool
    std::vector<Ref<Transform>> originalBones;    // the renderer's own bones while it is bound
    Ref<ActorRender> actorRender;
    Ref<client::BindBones> bindBones;
};

}    // namespace client

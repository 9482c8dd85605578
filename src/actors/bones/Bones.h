#pragma once

#include "actors/bones/BonesIndex.h"
#include "engine/graphics/components/SkinnedMeshRenderer.h"

namespace client {

class ActorRender;
class BindBones;

/// Stands on a part that a figure can wear: a skin without a skeleton of its own. It moves with the bones of a figure:
///     coat:GetComponent("Bones"):BindBones(hero:GetComponent("BindBones"))
class Bones final : public Component {
public:
    static void Describe();

    Ref<BonesIndex> bonesIndex;
    Ref<SkinnedMeshRenderer> skinnedMeshRenderer;

    /// Once the figure's bones are there, which may take some frames while its skeleton is optimised.
    void BindBones(client::BindBones* figure);
    /// The part is hidden from then on.
    void UnBindBones();

    void OnDestroyed() override;

private:
    friend class client::BindBones;

    void ExcuteBind();
    /// The figure has it while its skeleton is optimised.
    void TakeRendererBack();

    bool isBound = false;                         // its renderer has the figure's bones, as an array from a pool
    std::vector<Ref<Transform>> originalBones;    // the renderer's own, meanwhile
    Ref<ActorRender> actorRender;
    Ref<client::BindBones> bindBones;
};

}    // namespace client

#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Renderer.h"

namespace client {

class SRPEffect;

/// Sets shader values for single renderers, on top of their materials:
///     MaterialPropertyBlocks::SetPropertyBlockColor(renderer, "_VertColor", red, false);
///     MaterialPropertyBlocks::UnRegister(renderer);    // before it is destroyed
/// The values are passed to the renderer together, when the frame is drawn. With `isUseSharedProperytBlock`, values set with
/// `isShared` are the same for all copies of a looping effect: in each frame, the first copy to set a value determines it for the
/// renderers at the same index in the other copies, if they have the same sorting order.
class MaterialPropertyBlocks {
public:
    static void SetPropertyBlockColor(Renderer* renderer, PropertyId nameID, const Color& value, bool isShared);
    /// Returns the value that the renderer gets, which may be that of another copy.
    static Vector4 SetPropertyBlockVector(Renderer* renderer, PropertyId nameID, const Vector4& value, bool isShared);
    static void UnRegister(const Renderer* renderer);

    static void OnEffectAwake(SRPEffect& effect);
    static void OnEffectDestroy(const SRPEffect& effect);

    static void Update();
    static void OnPipelineMonitorRenderBegin();
    static void OnGameStop();

    /// Off until a script switches it on, for effects that are created afterwards: copies that fade at different times then jump to
    /// each other's colours.
    static bool& isUseSharedProperytBlock;

    // Statistics.
    static int GetBlockCount();
    static int GetGroupCount();

private:
    struct SharedPropertyBlockItem;
    struct GroupItem;
    struct RendererItem;
    struct Run;
    struct Lasting;
    static bool CalcIsCanUseSharedPropertyBlock(const SRPEffect& effect);
    static void CalcEffectGroup(const SRPEffect& effect);
    static void AddBlock(RendererItem& item, Renderer& renderer);
    static void RemoveBlock(ObjectId renderer);

    static constexpr int notDirty = -1;
    static Run run;
    static Lasting lasting;
};

}    // namespace client

/*
 * Works out whether a render buffer must be loaded before drawing and stored after it. A clear
 * makes loading needless, and a depth buffer that no depth map needs is not stored. These steps
 * rewrite `actionType`, from which the flags and the command names are then derived.
 */
#include "render/targets/RenderBufferAction.h"

#include <array>

#include "core/host/SystemInfos.h"
#include "render/pipeline/PipelineContext.h"

namespace client {
namespace {

using enum RenderBufferActionType;

// Checked at each query, so the switch also affects actions that exist already.
bool IsOptimizing() { return RenderBufferAction::isEnableOptimize && SystemInfos::IsUseLoadSoreActions(); }

constexpr std::string_view plainName = "SetRenderTarget";
// Indexed by the action of the colour buffer, then by that of the depth buffer.
constexpr std::string_view colorNames[] = {"SetRenderTarget(Load_Store)", "SetRenderTarget(Load_NoStore)",
                                           "SetRenderTarget(NoLoad_Store)", "SetRenderTarget(NoLoad_NoStore)"};

}    // namespace

RenderBufferAction::RenderBufferAction(RenderBufferType bufferType, RenderBufferActionType actionType, ClearFlags clearFlag,
                                       Color clearColor)
    : bufferType(bufferType), actionType(actionType), clearFlag(clearFlag), clearColor(clearColor) {
    AutoOptimizeAction();
}

void RenderBufferAction::AddClear(ClearFlags flag, Color color) {
    clearFlag = clearFlag | flag;
    // Flags add up over several calls, but the last colour replaces the earlier ones.
    clearColor = color;
    AutoOptimizeAction();
}

void RenderBufferAction::AutoOptimizeAction() {
    // Only a clear of this buffer's own kind counts: a colour buffer with just a depth clear still
    // loads.
    if (!Has(clearFlag, bufferType == RenderBufferType::Color ? ClearFlags::Color : ClearFlags::Depth)) return;
    if (actionType == Load_Store) actionType = NoLoad_Store;
    if (actionType == Load_NoStore) actionType = NoLoad_NoStore;
}

void RenderBufferAction::OptimizeAction(const PipelineContext& pipelineContext) {
    AutoOptimizeAction();
    constexpr AttributeFlag depthReaders =
        AttributeFlag::DepthMap | AttributeFlag::IncludeTransparentDepthMap | AttributeFlag::ExpensivePreDepthMap;
    if (bufferType != RenderBufferType::Depth || Has(pipelineContext.camerasAttributeFlag, depthReaders)) return;
    // A depth buffer with `Load_Store` and a depth clear was turned into `NoLoad_Store` above and
    // ends as `NoLoad_NoStore`. Nothing here restores a dropped store.
    if (actionType == NoLoad_Store) actionType = NoLoad_NoStore;
    if (actionType == Load_Store) actionType = Load_NoStore;
}

BufferAction RenderBufferAction::GetAction() const {
    if (!IsOptimizing()) return {};
    return {.isLoaded = actionType == Load_Store || actionType == Load_NoStore,
            .isStored = actionType == Load_Store || actionType == NoLoad_Store};
}

std::string_view RenderBufferAction::GetCmdName() const {
    return IsOptimizing() ? colorNames[static_cast<int>(actionType)] : plainName;
}

std::string_view RenderBufferAction::GetCmdName(const RenderBufferAction& depthAction) const {
    if (!IsOptimizing()) return plainName;
    static std::array<std::string, 16> names;
    // Four depth actions for each colour action: `NoLoad_Store` (2) with `Load_NoStore` (1) gives
    // 9. The strings are static and built once, so the returned view stays valid.
    std::string& name = names[static_cast<int>(actionType) * 4 + static_cast<int>(depthAction.actionType)];
    if (name.empty()) {
        constexpr const char* actions[] = {"Load_Store", "Load_NoStore", "NoLoad_Store", "NoLoad_NoStore"};
        name = Format("SetRenderTarget({0}, {1})", actions[static_cast<int>(actionType)],
                      actions[static_cast<int>(depthAction.actionType)]);
    }
    return name;
}

}    // namespace client

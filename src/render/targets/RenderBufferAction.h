#pragma once

#include <string_view>

#include "core/Client.h"
#include "engine/graphics/drawing/CommandBuffer.h"

namespace client {

class PipelineContext;

enum class RenderBufferType { Color, Depth };
enum class RenderBufferActionType { Load_Store, Load_NoStore, NoLoad_Store, NoLoad_NoStore };

/// Says for a buffer of a target whether its content is loaded and stored when it is bound, and what is cleared.
///     RenderBufferAction action = RenderBufferAction::ColorOnlyStoreClearAll();
class RenderBufferAction {
public:
    /// Set by the pipeline for each frame. While it is off, everything is loaded and stored.
    static inline bool isEnableOptimize = false;

    explicit RenderBufferAction(RenderBufferType bufferType = RenderBufferType::Color,
                                RenderBufferActionType actionType = RenderBufferActionType::Load_Store)
        : bufferType(bufferType), actionType(actionType) {}
    RenderBufferAction(RenderBufferType bufferType, RenderBufferActionType actionType, ClearFlags clearFlag, Color clearColor);

    static RenderBufferAction ColorLoadStoreClearAll() { return Cleared(ClearFlags::All); }
    static RenderBufferAction ColorOnlyStore() { return Of(RenderBufferType::Color, RenderBufferActionType::NoLoad_Store); }
    static RenderBufferAction ColorOnlyStoreClearAll() { return Cleared(ClearFlags::All); }
    static RenderBufferAction ColorOnlyStoreClearColor() { return Cleared(ClearFlags::Color); }
    static RenderBufferAction ColorLoadStore() { return Of(RenderBufferType::Color, RenderBufferActionType::Load_Store); }
    static RenderBufferAction ColorResolve() { return ColorLoadStore(); }
    static RenderBufferAction DepthNoLoadNoStore() { return Of(RenderBufferType::Depth, RenderBufferActionType::NoLoad_NoStore); }
    static RenderBufferAction DepthMemoryless() { return DepthNoLoadNoStore(); }
    static RenderBufferAction DepthLoadStore() { return Of(RenderBufferType::Depth, RenderBufferActionType::Load_Store); }
    static RenderBufferAction DepthResolve() { return DepthLoadStore(); }

    ClearFlags GetClearFlag() const { return clearFlag; }
    Color GetClearColor() const { return clearColor; }
    void AddClear(ClearFlags flag, Color color);

    /// Skips loading a buffer that is cleared anyway.
    void AutoOptimizeAction();
    /// Like `AutoOptimizeAction`, but also skips storing depth that no later camera reads.
    void OptimizeAction(const PipelineContext& pipelineContext);
    BufferAction GetAction() const;

    // The name for the command buffer that binds the target.
    std::string_view GetCmdName() const;
    std::string_view GetCmdName(const RenderBufferAction& depthAction) const;

private:
    static RenderBufferAction Of(RenderBufferType type, RenderBufferActionType action) {
        return RenderBufferAction(type, action);
    }
    static RenderBufferAction Cleared(ClearFlags flags) {
        return {RenderBufferType::Color, RenderBufferActionType::NoLoad_Store, flags, clear};
    }

    RenderBufferType bufferType;
    RenderBufferActionType actionType;
    ClearFlags clearFlag = ClearFlags::Nothing;
    Color clearColor = black;
};

}    // namespace client

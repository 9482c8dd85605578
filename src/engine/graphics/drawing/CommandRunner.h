/*
 * Carries out the commands of a `CommandBuffer::Data`, with a camera that is set separately. The
 * call operators take one alternative of the `Command` variant each, so the object itself can
 * serve as the visitor for `std::visit`; a new kind of command needs an overload here too. Targets
 * and temporaries are named by ids in the commands, and members such as the viewport, the scissor
 * and the temporaries carry state from one command to the next.
 */
#pragma once

#include <vector>

#include "engine/graphics/components/Camera.h"
#include "engine/graphics/drawing/Commands.h"
#include "engine/graphics/drawing/Painter.h"

namespace engine {

/// Runs command buffers, and keeps the state that they leave behind: the bound target and the named temporaries.
class CommandRunner {
public:
    // Covers temporaries that a command took and no later command released.
    ~CommandRunner() { ReleaseTemporaries(); }

    void SetCamera(Camera& newCamera) { camera = &newCamera; }
    Camera* GetCamera() const { return camera.Get(); }
    void Run(const CommandBuffer::Data& buffer);

    Ref<Texture> Resolve(const TargetId& id) const;
    void ReleaseTemporaries();
    void BindTarget(const TargetId& color, BufferAction colorAction = {}, const TargetId& depth = {},
                    BufferAction depthAction = {});
    static void SetViewProjection(const Matrix4& view, const Matrix4& projection);

    // One overload for each command.
    void operator()(const SetTargetCommand& command);
    void operator()(const ClearCommand& command);
    void operator()(const TakeTemporaryCommand& command);
    void operator()(const ReleaseTemporaryCommand& command);
    void operator()(const SetGlobalNumbersCommand& command);
    void operator()(const SetGlobalTextureCommand& command);
    void operator()(const SetKeywordCommand& command);
    void operator()(const SetViewProjectionCommand& command);
    void operator()(const SetViewportCommand& command);
    void operator()(const SetScissorCommand& command);
    void operator()(const SetWindingCommand& command);
    void operator()(const DrawMeshCommand& command);
    void operator()(const BlitCommand& command);
    void operator()(const SetComputeTextureCommand& command);
    void operator()(const SetComputeVectorCommand& command);
    void operator()(const DispatchCommand& command);

private:
    struct NamedTexture {
        PropertyId id;
        Ref<RenderTexture> texture;
    };
    void SetViewport(const PixelArea& area);

    Ref<Camera> camera;
    Painter painter;
    std::vector<NamedTexture> temporaries;
    PixelArea viewport, targetArea;
    std::optional<PixelArea> scissor;
    // Some commands hold just a `ListRange` or a block index, which mean nothing without the
    // arrays of the buffer that recorded them.
    const CommandBuffer::Data* data = nullptr;    // of the running buffer
    PropertySheet blitProperties;
};

}    // namespace engine

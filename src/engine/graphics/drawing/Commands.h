#pragma once

#include <variant>

#include "engine/graphics/drawing/CommandBuffer.h"

namespace engine {

// What a command buffer records: one struct for each of its calls. Lists are stored in the buffer's own arrays, so that a
// reused buffer allocates nothing.
struct ListRange {
    std::size_t first = 0, count = 0;
};

struct SetTargetCommand {
    TargetId color, depth;
    BufferAction colorAction, depthAction;
};
struct ClearCommand {
    ClearFlags flags;
    Color color;
};
struct TakeTemporaryCommand {
    PropertyId id;
    RenderTextureDescription description;
    TextureFilter filter;
};
struct ReleaseTemporaryCommand {
    PropertyId id;
};
struct SetGlobalNumbersCommand {
    PropertyId id;
    PropertySheet::Kind kind;
    ListRange numbers;
};
struct SetGlobalTextureCommand {
    PropertyId id;
    TargetId texture;
};
struct SetKeywordCommand {
    Keyword keyword;
    bool isOn;
};
struct SetViewProjectionCommand {
    Matrix4 view, projection;
};
struct SetViewportCommand {
    Rectangle pixels;
};
struct SetScissorCommand {
    std::optional<Rectangle> pixels;
};
struct SetWindingCommand {
    bool isInverted;
};
struct DrawMeshCommand {
    Ref<Mesh> mesh;
    Ref<Material> material;
    int part, pass;
    ListRange matrices;    // one, or one for each instance
    bool isInstanced;
    int block;    // index in `Data::blocks`; -1: none
};
struct BlitCommand {
    TargetId from, to;
    Ref<Material> material;
    int pass;
};
struct SetComputeTextureCommand {
    Ref<Shader> shader;
    int kernel;
    PropertyId id;
    TargetId texture;
    int mip;
};
struct SetComputeVectorCommand {
    Ref<Shader> shader;
    PropertyId id;
    Vector4 value;
};
struct DispatchCommand {
    Ref<Shader> shader;
    int kernel, x, y, z;
};

using Command = std::variant<SetTargetCommand, ClearCommand, TakeTemporaryCommand, ReleaseTemporaryCommand,
                             SetGlobalNumbersCommand, SetGlobalTextureCommand, SetKeywordCommand, SetViewProjectionCommand,
                             SetViewportCommand, SetScissorCommand, SetWindingCommand, DrawMeshCommand, BlitCommand,
                             SetComputeTextureCommand, SetComputeVectorCommand, DispatchCommand>;

struct CommandBuffer::Data {
    std::vector<Command> commands;
    std::vector<float> numbers;
    std::vector<Matrix4> matrices;
    std::vector<PropertyBlock> blocks;    // only the first `usedBlocks` are in use
    int usedBlocks = 0;
};

}    // namespace engine

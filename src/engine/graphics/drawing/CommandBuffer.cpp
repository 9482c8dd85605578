/*
 * Records drawing commands as plain data, without touching the device. Each method appends one
 * command to a list; values of varying length, such as floats, matrices and property blocks, go
 * into side lists, and the command keeps only their position. Targets are stored as ids and
 * resolved when the commands run, so a buffer can name a texture that does not exist yet. Buffers
 * from Take return to a shared pool, which clears them but keeps their memory for the next user.
 */
#include "engine/graphics/drawing/CommandBuffer.h"

#include "engine/graphics/drawing/Commands.h"

namespace engine {
namespace {

// The list is never deleted, so a buffer that is returned while the program shuts down still finds
// it. It has no lock: taking and returning must not happen on two threads at once.
auto& FreeBuffers() {
    static auto* const buffers = new std::vector<std::unique_ptr<CommandBuffer>>;
    return *buffers;
}

template <class T>
ListRange Append(std::vector<T>& list, const T* first, std::size_t count) {
    // A position stays valid when the list grows and moves, which a pointer would not. With 16
    // floats in the list, appending 4 gives the range {16, 4}. `first` must not point into the
    // same list.
    const ListRange range{list.size(), count};
    list.insert(list.end(), first, first + count);
    return range;
}

}    // namespace

CommandBuffer::CommandBuffer() : data(std::make_unique<Data>()) {}
CommandBuffer::~CommandBuffer() = default;

CommandBuffer::Pooled CommandBuffer::Take(std::string_view name) {
    auto& free = FreeBuffers();
    if (free.empty()) free.push_back(std::make_unique<CommandBuffer>());
    // Ownership moves from the pool to a pointer whose deleter is Returner. The empty slot is then
    // removed, so the pool holds no null pointers.
    Pooled buffer(free.back().release());
    free.pop_back();
    buffer->name = name;
    return buffer;
}

void CommandBuffer::Returner::operator()(CommandBuffer* buffer) const {
    // Clearing now, and not at the next Take, lets go of the meshes, materials and textures that
    // the commands refer to while the buffer lies in the pool.
    buffer->Clear();
    FreeBuffers().emplace_back(buffer);
}

void CommandBuffer::Clear() {
    data->commands.clear();
    data->numbers.clear();
    data->matrices.clear();
    // Blocks are emptied but not removed, so their memory serves the next recording. Only the
    // first `usedBlocks` can have content.
    for (int i = 0; i < data->usedBlocks; ++i) data->blocks[i].Clear();
    data->usedBlocks = 0;
}

bool CommandBuffer::IsEmpty() const { return data->commands.empty(); }

void CommandBuffer::SetTarget(const TargetId& color, BufferAction colorAction) {
    // The one action applies to both colour and depth.
    data->commands.emplace_back(SetTargetCommand{color, {}, colorAction, colorAction});
}
void CommandBuffer::SetTarget(const TargetId& color, BufferAction colorAction, const TargetId& depth, BufferAction depthAction) {
    data->commands.emplace_back(SetTargetCommand{color, depth, colorAction, depthAction});
}
void CommandBuffer::ClearTarget(ClearFlags flags, Color color) { data->commands.emplace_back(ClearCommand{flags, color}); }

void CommandBuffer::TakeTemporary(PropertyId id, const RenderTextureDescription& description, TextureFilter filter) {
    data->commands.emplace_back(TakeTemporaryCommand{id, description, filter});
}
void CommandBuffer::ReleaseTemporary(PropertyId id) { data->commands.emplace_back(ReleaseTemporaryCommand{id}); }

void CommandBuffer::SetGlobal(PropertyId id, PropertySheet::Kind kind, const float* values, std::size_t count) {
    data->commands.emplace_back(SetGlobalNumbersCommand{id, kind, Append(data->numbers, values, count)});
}
void CommandBuffer::SetGlobalFloat(PropertyId id, float value) { SetGlobal(id, PropertySheet::Kind::Float, &value, 1); }
void CommandBuffer::SetGlobalVector(PropertyId id, const Vector4& value) {
    // Reads all four components through the address of the first, so they must lie one after the
    // other. The matrix version below does the same with 16 floats.
    SetGlobal(id, PropertySheet::Kind::Vector, &value.x, 4);
}
void CommandBuffer::SetGlobalMatrix(PropertyId id, const Matrix4& value) {
    SetGlobal(id, PropertySheet::Kind::Matrix, &value[0].x, 16);
}
void CommandBuffer::SetGlobalVectors(PropertyId id, std::span<const Vector4> values) {
    // The count is in floats: 3 vectors become 12 numbers.
    SetGlobal(id, PropertySheet::Kind::Vector, reinterpret_cast<const float*>(values.data()), values.size() * 4);
}
void CommandBuffer::SetGlobalMatrices(PropertyId id, std::span<const Matrix4> values) {
    SetGlobal(id, PropertySheet::Kind::Matrix, reinterpret_cast<const float*>(values.data()), values.size() * 16);
}
void CommandBuffer::SetGlobalTexture(PropertyId id, const TargetId& texture) {
    data->commands.emplace_back(SetGlobalTextureCommand{id, texture});
}
void CommandBuffer::SetKeyword(Keyword keyword, bool isOn) { data->commands.emplace_back(SetKeywordCommand{keyword, isOn}); }

void CommandBuffer::SetViewProjection(const Matrix4& view, const Matrix4& projection) {
    data->commands.emplace_back(SetViewProjectionCommand{view, projection});
}
void CommandBuffer::SetViewport(const Rectangle& pixels) { data->commands.emplace_back(SetViewportCommand{pixels}); }
void CommandBuffer::SetScissor(const Rectangle& pixels) { data->commands.emplace_back(SetScissorCommand{pixels}); }
// A command without a rectangle means that the scissor is off.
void CommandBuffer::DisableScissor() { data->commands.emplace_back(SetScissorCommand{}); }
void CommandBuffer::SetInvertedWinding(bool isInverted) { data->commands.emplace_back(SetWindingCommand{isInverted}); }

// Returns the position of the copy, or -1 if there is nothing to copy. With 2 blocks allocated and
// both in use, a third is added, the copy goes to position 2, and `usedBlocks` becomes 3. The copy
// lets the caller change or destroy its block right after recording.
int CommandBuffer::CopyBlock(const PropertyBlock* block) {
    if (!block || block->IsEmpty()) return -1;
    if (data->usedBlocks == static_cast<int>(data->blocks.size())) data->blocks.emplace_back();
    data->blocks[data->usedBlocks] = *block;
    return data->usedBlocks++;
}

void CommandBuffer::DrawMesh(const Ref<Mesh>& mesh, const Matrix4& matrix, const Ref<Material>& material, int part, int pass,
                             const PropertyBlock* block) {
    // Exactly one matrix is stored, so whoever runs the command can read the first one without a
    // check.
    data->commands.emplace_back(
        DrawMeshCommand{mesh, material, part, pass, Append(data->matrices, &matrix, 1), false, CopyBlock(block)});
}
void CommandBuffer::DrawInstanced(const Ref<Mesh>& mesh, int part, const Ref<Material>& material, int pass,
                                  std::span<const Matrix4> matrices, const PropertyBlock* block) {
    // Without copies no command is recorded, so an instanced draw has at least one matrix too.
    if (matrices.empty()) return;
    data->commands.emplace_back(DrawMeshCommand{
        mesh, material, part, pass, Append(data->matrices, matrices.data(), matrices.size()), true, CopyBlock(block)});
}
void CommandBuffer::Blit(const TargetId& from, const TargetId& to, const Ref<Material>& material, int pass) {
    data->commands.emplace_back(BlitCommand{from, to, material, pass});
}

void CommandBuffer::SetComputeTexture(const Ref<Shader>& shader, int kernel, PropertyId id, const TargetId& texture, int mip) {
    // The shader's values are not touched here. They change when the command runs, in order with
    // the dispatches around it.
    data->commands.emplace_back(SetComputeTextureCommand{shader, kernel, id, texture, mip});
}
void CommandBuffer::SetComputeVector(const Ref<Shader>& shader, PropertyId id, const Vector4& value) {
    data->commands.emplace_back(SetComputeVectorCommand{shader, id, value});
}
void CommandBuffer::Dispatch(const Ref<Shader>& shader, int kernel, int groupsX, int groupsY, int groupsZ) {
    data->commands.emplace_back(DispatchCommand{shader, kernel, groupsX, groupsY, groupsZ});
}

}    // namespace engine

/*
 * Keeps a mesh in GL as a vertex array, one buffer with all vertex data interleaved, and one with
 * indices of 2 or 4 bytes. Write allocates both buffers and fixes the vertex layout and the index
 * type; WriteRange then overwrites a part and relies on both. They pass the static memory of
 * Interleave and Encode to GL at once, before another call can reuse it. Both bind the vertex
 * array through the device first, because it stores the attributes and the index buffer.
 */
#include "engine/graphics/device/gl/GlMesh.h"

#include <cstring>

#include "engine/graphics/device/gl/GlDevice.h"
#include "engine/graphics/resources/Mesh.h"

namespace engine {
namespace {

GLsizei StrideOf(std::span<const VertexStream> streams) {
    GLsizei stride = 0;
    for (const VertexStream& stream : streams) stride += static_cast<GLsizei>(stream.GetStride());
    return stride;
}

/// Puts all data of one vertex together. The result is valid until the next call. If each stream had its own part of the
/// buffer, its offset would change with the number of vertices, and software drivers compile the vertex stage again for new
/// offsets.
const void* Interleave(std::span<const VertexStream> streams, int first, int count) {
    static std::vector<char> content;
    constexpr std::size_t word = 4;    // all strides are multiples of it, and a copy of constant size is one instruction
    const std::size_t stride = StrideOf(streams);
    content.resize(count * stride);
    char* place = content.data();
    for (const VertexStream& stream : streams) {
        const std::size_t size = stream.GetStride();
        // `first` moves only the source; the result starts at 0. With a stride of 32, vertex 2 of
        // a stream placed at 12 lands at 2 * 32 + 12 = 76.
        const char* from = static_cast<const char*>(stream.data) + first * size;
        for (int vertex = 0; vertex < count; ++vertex)
            for (std::size_t i = 0; i < size; i += word, from += word) std::memcpy(place + vertex * stride + i, from, word);
        place += size;
    }
    return content.data();
}

}    // namespace

GlMesh::GlMesh(GlDevice& device) : device(device) {
    glGenVertexArrays(1, &array);
    glGenBuffers(1, &vertices);
    glGenBuffers(1, &indices);
    device.Bind(*this);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);    // the vertex array stores this binding
}

GlMesh::~GlMesh() {
    if (!IsUsable()) return;
    device.Forget(*this);
    glDeleteVertexArrays(1, &array);
    glDeleteBuffers(1, &vertices);
    glDeleteBuffers(1, &indices);
}

void GlMesh::Write(int vertexCount, std::span<const VertexStream> streams, std::span<const std::uint32_t> newIndices) {
    device.Bind(*this);
    glBindBuffer(GL_ARRAY_BUFFER, vertices);
    const GLsizei stride = StrideOf(streams);
    unsigned inputs = 0;
    std::size_t offset = 0;
    for (const VertexStream& stream : streams) {
        const auto place = static_cast<GLuint>(stream.input);
        const void* start = reinterpret_cast<const void*>(offset);
        // This stream carries two inputs in each Mesh::BoneWeight: four 16-bit bone numbers, which
        // stay integers for the shader, and four float weights.
        if (stream.input == VertexInput::Bones) {
            const auto weights = static_cast<GLuint>(VertexInput::Weights);
            glVertexAttribIPointer(place, 4, GL_UNSIGNED_SHORT, stride, start);
            glVertexAttribPointer(weights, 4, GL_FLOAT, GL_FALSE, stride,
                                  reinterpret_cast<const void*>(offset + offsetof(Mesh::BoneWeight, weights)));
            inputs |= 1u << weights;
        } else {
            // Bytes are normalized, so 255 arrives as 1.0.
            glVertexAttribPointer(place, stream.numbers, stream.isBytes ? GL_UNSIGNED_BYTE : GL_FLOAT, stream.isBytes, stride,
                                  start);
        }
        inputs |= 1u << place;
        offset += stream.GetStride();
    }
    // A new allocation each time, so that the driver need not wait for draws that still use the old data.
    const std::size_t size = static_cast<std::size_t>(vertexCount) * stride;
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(size), Interleave(streams, 0, vertexCount), GL_DYNAMIC_DRAW);
    for (GLuint place = 0; place < static_cast<GLuint>(VertexInput::Count); ++place) {
        // Only places whose use changed are switched: 0111 wanted and 0101 enabled differ in 0010,
        // so just place 1 is enabled. A disabled place reads the constant value set by the
        // GlDevice constructor.
        if ((inputs ^ enabledInputs) >> place & 1)
            (inputs >> place & 1 ? glEnableVertexAttribArray : glDisableVertexAttribArray)(place);
    }
    enabledInputs = inputs;

    // With 65536 vertices the highest index is 65535, which still fits 16 bits. The type must be
    // set before GetIndexSize and Encode, which depend on it.
    indexType = vertexCount > 65536 ? GL_UNSIGNED_INT : GL_UNSIGNED_SHORT;
    const std::size_t indexBytes = newIndices.size() * GetIndexSize();
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indexBytes), Encode(newIndices), GL_DYNAMIC_DRAW);
    SetBytes(size + indexBytes);
}

// Takes the data of the whole mesh and cuts the range out of it. The streams must have the layout
// of the last Write, and the range must lie inside its buffers, which can't grow here.
void GlMesh::WriteRange(std::span<const VertexStream> streams, std::span<const std::uint32_t> newIndices,
                        const MeshRange& range) {
    device.Bind(*this);
    glBindBuffer(GL_ARRAY_BUFFER, vertices);
    const GLsizeiptr stride = StrideOf(streams);
    glBufferSubData(GL_ARRAY_BUFFER, range.firstVertex * stride, range.vertexCount * stride,
                    Interleave(streams, range.firstVertex, range.vertexCount));
    glBufferSubData(GL_ELEMENT_ARRAY_BUFFER, range.firstIndex * GetIndexSize(), range.indexCount * GetIndexSize(),
                    Encode(newIndices.subspan(range.firstIndex, range.indexCount)));
}

const void* GlMesh::Encode(std::span<const std::uint32_t> newIndices) const {
    if (indexType == GL_UNSIGNED_INT) return newIndices.data();
    static std::vector<std::uint16_t> small;
    small.assign(newIndices.begin(), newIndices.end());
    return small.data();
}

void GlMesh::UseInstances(GLuint buffer) {
    // The vertex array remembers the buffer with the pointers, so later calls have nothing to do,
    // provided they pass the same buffer.
    if (hasInstances) return;
    hasInstances = true;
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    // A matrix fills four neighbouring inputs, one for each column.
    for (int column = 0; column < 4; ++column) {
        const GLuint place = static_cast<GLuint>(VertexInput::InstanceMatrix) + column;
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, 4, GL_FLOAT, GL_FALSE, sizeof(Matrix4),
                              reinterpret_cast<const void*>(column * sizeof(Vector4)));
        // Moves on once per instance instead of once per vertex.
        glVertexAttribDivisor(place, 1);
    }
}

}    // namespace engine

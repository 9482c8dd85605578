/*
 * Declares the mesh that GlDevice binds and draws: it owns a vertex array with its two buffers and
 * tells the device how to read the indices.
 */
#pragma once

#include "engine/graphics/device/Device.h"
#include "engine/graphics/device/gl/Gl.h"

namespace engine {

class GlDevice;

class GlMesh final : public GpuMesh {
public:
    explicit GlMesh(GlDevice& device);
    ~GlMesh() override;

    void Write(int vertexCount, std::span<const VertexStream> streams, std::span<const std::uint32_t> indices) override;
    void WriteRange(std::span<const VertexStream> streams, std::span<const std::uint32_t> indices,
                    const MeshRange& range) override;
    /// Reads the instance matrices from that buffer. The mesh must be bound.
    void UseInstances(GLuint buffer);

    GLuint GetName() const { return array; }
    GLenum GetIndexType() const { return indexType; }
    int GetIndexSize() const { return indexType == GL_UNSIGNED_INT ? 4 : 2; }

private:
    const void* Encode(std::span<const std::uint32_t> indices) const;    // valid until the next call

    GlDevice& device;
    GLuint array = 0, vertices = 0, indices = 0;
    GLenum indexType = GL_UNSIGNED_SHORT;
    // One bit for each vertex input that Write has enabled, so that the next Write switches only
    // the differences.
    unsigned enabledInputs = 0;
    // Set once UseInstances has prepared the vertex array.
    bool hasInstances = false;
};

}    // namespace engine

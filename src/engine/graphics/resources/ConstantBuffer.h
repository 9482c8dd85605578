#pragma once

#include <memory>
#include <span>

#include "engine/base/Maths.h"
#include "engine/object/Object.h"

namespace engine {

class GpuBuffer;

/// A table of vectors for a uniform block of the shaders, up to 1024 of them.
class ConstantBuffer final : public Object {
public:
    static void Describe();
    static Ref<ConstantBuffer> Create(std::span<const Vector4> values);

    ConstantBuffer();
    ~ConstantBuffer() override;
    void OnDestroyed() override;
    GpuBuffer* GetGpu() const { return gpu.get(); }

private:
    std::unique_ptr<GpuBuffer> gpu;
};

}    // namespace engine

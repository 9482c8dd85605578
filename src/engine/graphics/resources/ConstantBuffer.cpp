/*
 * Wraps a GPU buffer of vectors in an engine object, so that it is shared by reference.
 */
#include "engine/graphics/resources/ConstantBuffer.h"

#include "engine/graphics/device/Device.h"
#include "engine/object/Describe.h"

namespace engine {

void ConstantBuffer::Describe() { Description<ConstantBuffer>("ConstantBuffer").Base<Object>(); }

ConstantBuffer::ConstantBuffer() = default;
// Defined here because the header only declares `GpuBuffer`, which the `unique_ptr` must know
// completely to delete it.
ConstantBuffer::~ConstantBuffer() = default;

Ref<ConstantBuffer> ConstantBuffer::Create(std::span<const Vector4> values) {
    Ref<ConstantBuffer> buffer = MakeAsset<ConstantBuffer>();
    if (!values.empty()) buffer->gpu = Device::Get().CreateBuffer(values);
    return buffer;
}

void ConstantBuffer::OnDestroyed() { gpu.reset(); }

}    // namespace engine

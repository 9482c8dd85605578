/*
 * Holds the current device and the running counts of GPU resources. A resource adds itself to the
 * counter that its member pointer selects, and subtracts itself when destroyed. `Device::Set`
 * raises the serial, which makes the resources of the old device unusable at once, and restarts
 * the counts from zero.
 */
#include "engine/graphics/device/Device.h"

#include "engine/graphics/device/silent/SilentDevice.h"

namespace engine {
namespace {

std::unique_ptr<Device>& CurrentDevice() {
    // The pointer is never deleted, so destructors of other statics can still reach the device at
    // exit.
    static std::unique_ptr<Device>* const device = new std::unique_ptr<Device>(std::make_unique<SilentDevice>());
    return *device;
}

}    // namespace

Graphics::Counts Device::counts;
int GpuResource::currentSerial = 1;

GpuResource::GpuResource(int Graphics::Counts::*counter, std::size_t Graphics::Counts::*bytesCounter)
    : counter(counter), bytesCounter(bytesCounter) {
    ++(Device::counts.*counter);
}

GpuResource::~GpuResource() {
    if (!IsUsable()) return;    // already freed with its device, which has reset the counts
    --(Device::counts.*counter);
    if (bytesCounter) Device::counts.*bytesCounter -= bytes;
}

void GpuResource::SetBytes(std::size_t newBytes) {
    // The difference may wrap around when a resource shrinks, but the unsigned sum still comes out
    // right: from 100 to 40 bytes, the total falls by 60.
    if (bytesCounter) Device::counts.*bytesCounter += newBytes - bytes;
    bytes = newBytes;
}

GpuTexture::GpuTexture(const GpuTextureInfo& info)
    : GpuResource(&Graphics::Counts::textures, &Graphics::Counts::textureBytes), info(info) {
    const int bits = info.format == TextureFormat::Depth && info.depthBits > 16 ? 32 : BitsPerPixel(info.format);
    // Counts the largest mip level only. A cube of 256 x 256 with 32 bits gives 262144 bytes for
    // each face, 1572864 in all.
    SetBytes(static_cast<std::size_t>(info.width) * info.height * bits / 8 * (info.isCube ? 6 : 1));
}

Device& Device::Get() { return *CurrentDevice(); }

void Device::Set(std::unique_ptr<Device> device) {
    // Must come before the old device is destroyed below: resources that go with it are then
    // already unusable and do not lower the new counts.
    ++GpuResource::currentSerial;
    counts = {};
    CurrentDevice() = device ? std::move(device) : std::make_unique<SilentDevice>();
}

}    // namespace engine

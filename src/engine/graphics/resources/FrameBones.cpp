#include "engine/graphics/resources/FrameBones.h"

#include "engine/base/Clock.h"
#include "engine/graphics/device/Device.h"

namespace engine {

int FrameBones::Add(std::span<const Matrix4> moves, int pullingBones) {
    if (frame != Clock::FrameCount()) {
        frame = Clock::FrameCount();
        rows.clear();
        sentCount = 0;
    }
    // A part of a uniform buffer that is bound must begin at a multiple of 256 bytes. That suits all GPUs.
    constexpr std::size_t step = 256 / sizeof(Vector4);
    const std::size_t first = (rows.size() + step - 1) / step * step;
    const std::size_t count = std::min<std::size_t>(moves.size(), mostBones);
    rows.resize(first + 1 + count * 3);
    Vector4* row = &rows[first];
    *row++ = {1, pullingBones > 1, pullingBones > 2, pullingBones > 3};
    for (const Matrix4& move : moves.first(count))
        for (int i = 0; i < 3; ++i) *row++ = {move[0][i], move[1][i], move[2][i], move[3][i]};
    return static_cast<int>(first);
}

void FrameBones::Send() {
    if (sentCount == rows.size() && device == GpuResource::GetDeviceSerial()) return;
    sentCount = rows.size();
    device = GpuResource::GetDeviceSerial();
    Device::Get().WriteBones(rows);
}

}    // namespace engine

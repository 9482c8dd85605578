/*
 * Checks that the screen reads back clear both when first made and after a resize, on a device
 * whose new textures start out red, so a clear that was left out shows in the pixels.
 */
#include "engine/graphics/GraphicsFixture.h"
#include "engine/graphics/device/silent/SilentDevice.h"

namespace engine {
namespace {

class DirtyTexture final : public GpuTexture {
public:
    explicit DirtyTexture(const GpuTextureInfo& info) : GpuTexture(info), pixels(info.width * info.height, Color32(red)) {}
    void Write(int, int x, int y, int width, int height, const void* source) override {
        const auto* from = static_cast<const Color32*>(source);
        // The source is packed, width pixels to a row, while rows in the texture are info.width
        // apart.
        for (int row = 0; row < height; ++row) std::copy_n(from + row * width, width, &pixels[(y + row) * info.width + x]);
    }
    void MakeMips() override {}
    void SetSampling(const TextureSampling&) override {}

    std::vector<Color32> pixels;
};

/// Its new textures show old memory, as on a GPU. The software driver clears them.
class DirtyDevice final : public SilentDevice {
public:
    std::unique_ptr<GpuTexture> CreateTexture(const GpuTextureInfo& info) override {
        return std::make_unique<DirtyTexture>(info);
    }
    // The cast holds because CreateTexture makes nothing but DirtyTexture.
    std::vector<Color32> ReadPixels(GpuTexture& texture) override { return static_cast<DirtyTexture&>(texture).pixels; }
};

class ScreenTest : public GraphicsFixture {
protected:
    // The device is replaced before the test body runs, so textures made from then on start out
    // red.
    ScreenTest() : GraphicsFixture(true) { Device::Set(std::make_unique<DirtyDevice>()); }
};

TEST_F(ScreenTest, ANewScreenShowsNoOldMemory) {
    EXPECT_THAT(Screen::ReadPixels(), testing::Each(Color32(clear)));
    Screen::Resize(2 * size, size);
    EXPECT_THAT(Screen::ReadPixels(), testing::Each(Color32(clear)));
}

}    // namespace
}    // namespace engine

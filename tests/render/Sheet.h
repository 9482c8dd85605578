/*
 * Lets a test repeat an effect on the processor and compare it with what the graphics device made.
 * A texture is read back into floating-point colors, the expected sheet is computed texel by texel
 * from such input, and the greatest difference between the two tells how well they agree. A
 * feature that runs inside the frame supplies pictures from the middle of the pipeline, which are
 * gone once the frame is finished.
 */
#pragma once

#include "engine/graphics/device/Device.h"
#include "render/PictureFixture.h"
#include "render/features/Features.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// A picture as plain numbers, to calculate the expected result of an effect.
struct Sheet {
    int width = 0, height = 0;
    std::vector<Vector3> texels;

    Sheet(int width, int height) : width(width), height(height), texels(static_cast<std::size_t>(width * height)) {}
    static Sheet Of(Texture& texture) {
        Sheet sheet(texture.GetWidth(), texture.GetHeight());
        const TextureFormat format = texture.GetFormat();
        // Formats with up to 8 bits a channel come back as bytes and are scaled, so 255 becomes 1.
        // Other formats are read as numbers and kept as they are, without the fourth channel.
        if (format == TextureFormat::Rgba8 || format == TextureFormat::Rgb565) {
            const std::vector<Color32> pixels = Device::Get().ReadPixels(texture.GetGpu());
            std::transform(pixels.begin(), pixels.end(), sheet.texels.begin(),
                           [](Color32 pixel) { return Vector3(pixel.r, pixel.g, pixel.b) / 255.0f; });
        } else {
            const std::vector<Vector4> numbers = Device::Get().ReadNumbers(texture.GetGpu(), 0);
            std::copy(numbers.begin(), numbers.end(), sheet.texels.begin());
        }
        return sheet;
    }

    // Texels lie row by row. Coordinates outside are moved to the nearest edge, so effects may
    // read neighbours without checks: At(-1, 0) is At(0, 0).
    Vector3& At(int x, int y) { return texels[std::clamp(y, 0, height - 1) * width + std::clamp(x, 0, width - 1)]; }
    const Vector3& At(int x, int y) const { return const_cast<Sheet*>(this)->At(x, y); }
    /// Interpolates between four texels. Coordinates go from 0 to 1.
    Vector3 Between(float u, float v) const {
        // Texel centres lie at half steps, hence the 0.5. With a width of 4, u = 0.125 gives x =
        // 0, exactly the first texel, and u = 0.5 gives 1.5, halfway between texels 1 and 2.
        const float x = u * width - 0.5f, y = v * height - 0.5f;
        // A cast alone would round -0.5 up to 0 and leave a negative weight. With floor, u = 0
        // gives left = -1, which At turns into the edge texel.
        const int left = static_cast<int>(std::floor(x)), low = static_cast<int>(std::floor(y));
        return glm::mix(glm::mix(At(left, low), At(left + 1, low), x - left),
                        glm::mix(At(left, low + 1), At(left + 1, low + 1), x - left), y - low);
    }
    /// Calls `colorAt` with the coordinates of each texel.
    template <class F>
    static Sheet Make(int width, int height, F colorAt) {
        Sheet sheet(width, height);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) sheet.At(x, y) = colorAt(x, y);
        return sheet;
    }

    float GreatestDifference(const Sheet& other) const {
        // Different numbers of texels give infinity, which also keeps the loop from reading past
        // the end of the shorter sheet.
        float greatest = texels.size() == other.texels.size() ? 0.0f : INFINITY;
        for (std::size_t i = 0; i < texels.size() && greatest < INFINITY; ++i)
            for (int channel = 0; channel < 3; ++channel)
                greatest = std::max(greatest, std::abs(texels[i][channel] - other.texels[i][channel]));
        return greatest;
    }
};

/// Reads what the camera has drawn up to an event of its frame.
class PictureReader final : public IFeature {
public:
    explicit PictureReader(PassEvent event) {
        Features::Instance().AddFeature(this, CameraTagFlag::MainCamera, event, false, nullptr, true);
    }

    std::optional<Sheet> picture;

    void Execute(PassEvent, PipelineContext& context) override {
        // Every run replaces the last picture. It stays empty until a main camera has reached the
        // event.
        picture = Sheet::Of(*context.context->Resolve(RenderTarget::Instance().GetActiveColorRT()));
    }
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::Intermediate; }
    std::string_view GetFeatureType() const override { return "PictureReader"; }
};

}    // namespace client

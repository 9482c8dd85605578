/*
 * Starts graphics without a window, puts the client's pipeline on top, and hands tests the pixels
 * or the trace of a frame. A test arranges the scene, the camera or the asset and then asks for a
 * picture, which draws a new frame at that moment. Pictures taken before and after a change can be
 * compared exactly or with a small tolerance.
 */
#pragma once

#include "engine/graphics/GraphicsFixture.h"
#include "render/kernel/SRPEngine.h"
#include "render/pipeline/DescribePipeline.h"
#include "render/pipeline/PipelineContext.h"

namespace client {

/// A scene drawn by the client's own pipeline, in pictures of 150 x 90 pixels.
class PictureFixture : public GraphicsFixture {
protected:
    static constexpr int width = 150, height = 90;

    PictureFixture() : GraphicsFixture(false), camera(AddCamera(blue)) {
        DescribePipeline();
        Graphics::Initialize({.width = width, .height = height, .isHeadless = true, .cache = Path(BUILD_DIR) / "shaders"});
        SRPEngine::StartUpEngine();
        RenderPipelineAsset::SetActive(asset);
        camera.farPlane = 200;
    }
    // Goes back in reverse order: the asset is deactivated while the engine still exists.
    ~PictureFixture() override {
        RenderPipelineAsset::SetActive(nullptr);
        SRPEngine::DisposeEngine();
    }

    static Light& AddLight(LightType type, Vector3 position, Vector3 direction) {
        SceneObject& object = SceneObject::Create("Light");
        object.GetTransform().SetPosition(position);
        object.GetTransform().SetForward(direction);
        Light& light = *object.AddComponent<Light>();
        light.type = type;
        return light;
    }
    /// Also saves the picture in build/pictures, to look at.
    static std::vector<Color32> Picture(const std::string& name) {
        Draw();
        const Path folder = Path(BUILD_DIR) / "pictures";
        std::filesystem::create_directories(folder);
        Screen::SavePicture(folder / (name + ".png"));
        return Screen::ReadPixels();
    }
    // Draws a frame of its own. The trace goes to a local string, so writing must be turned off
    // before that string goes out of scope.
    static std::string Trace() {
        std::string trace;
        RenderTrace::WriteTo(&trace);
        Draw();
        RenderTrace::WriteTo(nullptr);
        return trace;
    }

    Camera& camera;
    Ref<QevRenderPipelineAsset> asset = MakeAsset<QevRenderPipelineAsset>();
};

/// The number of pixels that differ by more than rounding errors.
inline int CountDifferent(const std::vector<Color32>& a, const std::vector<Color32>& b) {
    // Both pictures must have the same size, as only a limits the index. Reds of 100 and 102 count
    // as equal, 100 and 103 as different. A pixel counts once however many channels differ, and
    // alpha is ignored.
    int count = 0;
    for (std::size_t i = 0; i < a.size(); ++i)
        count += std::abs(a[i].r - b[i].r) > 2 || std::abs(a[i].g - b[i].g) > 2 || std::abs(a[i].b - b[i].b) > 2;
    return count;
}

}    // namespace client

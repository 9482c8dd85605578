#include <random>

#include "engine/graphics/device/Device.h"
#include "render/PictureFixture.h"
#include "render/features/Features.h"
#include "render/pipeline/Cameras.h"
#include "render/post/PostProcessing.h"
#include "render/targets/RenderTarget.h"
#include "support/Rounds.h"

namespace client {
namespace {

/// A full-screen shader for the result of an expression of `c`, the colour so far.
Ref<Material> Recolor(const std::string& expression) {
    return Material::Create(Shader::Create(R"({"name": "Recolor", "cull": "Off", "depthTest": "Always", "depthWrite": false}
---
interpolated vec2 uv;
#ifdef VERTEX
void main() { uv = vertexUv0.xy; gl_Position = vec4(vertexPosition.xy, 0.0, 1.0); }
#else
uniform sampler2D _MainTex;
void main() { vec4 c = texture(_MainTex, uv); fragmentColor = )" +
                                           expression +
                                           R"(; }
#endif
)"));
}

/// Changes the picture of one camera at one event: either with a pass over the whole picture, or by drawing over what is there.
class Change final : public IFeature {
public:
    Change(const Camera& camera, PassEvent event, bool isPass) : event(event), isPass(isPass), camera(camera) {
        Features::Instance().AddFeature(this, FlagOf(Cameras::GetCameraTag(&camera)), event, false, nullptr, true);
    }
    void Execute(PassEvent, PipelineContext& context) override {
        if (context.camera != &camera) return;
        const auto cmd = CommandBuffer::Take("Change");
        if (isPass) {
            RenderTarget& target = RenderTarget::Instance();
            const Ref<RenderTexture> before = target.GetIntermediateColorRT();
            cmd->Blit(before, target.NextIntermediateColorRT(context, RenderBufferAction::ColorOnlyStore()), turn);
            context.context->Execute(*cmd);
            target.RevertRenderTarget(context);
        } else {
            cmd->DrawMesh(Mesh::FullScreen(), Matrix4(1.0f), veil);
            context.context->Execute(*cmd);
        }
    }
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext& context) override {
        return isPass && context.camera == &camera ? AttributeFlag::Intermediate : AttributeFlag::None;
    }
    std::string_view GetFeatureType() const override { return "Change"; }

    /// The same for one pixel.
    Vector4 Of(Vector4 color) const {
        return isPass ? Vector4(color.z, color.x, color.y, color.w) : Over({1, 1, 0, 0.25f}, color);
    }
    static Vector4 Over(Vector4 above, Vector4 below) {
        return {glm::mix(Vector3(below), Vector3(above), above.w), above.w + below.w * (1 - above.w)};
    }

    const PassEvent event;
    const bool isPass;

private:
    const Camera& camera;
    const Ref<Material> turn = Recolor("c.brga");
    const Ref<Material> veil =
        Material::Create(Shader::Create(R"({"name": "Veil", "blend": "Alpha", "cull": "Off", "depthTest": "Always"}
---
#ifdef VERTEX
void main() { gl_Position = vec4(vertexPosition.xy, 0.0, 1.0); }
#else
void main() { fragmentColor = vec4(1.0, 1.0, 0.0, 0.25); }
#endif
)"));
};

/// Cameras with random settings. Each sees a translucent pane that fills its picture.
class AnyCamerasTest : public PictureFixture {
protected:
    AnyCamerasTest() {
        using enum PipelinePostProcessingSetting::PostProcessingFlag;
        DestroyNow(&camera.owner);
        asset->enableLimitFrameRate = false;
        asset->postProcessing.scenePostProcessing = asset->postProcessing.uiPostProcessing = Bloom;
        asset->builtinResources->builtinShaders = {.blit = SampleShader("Blit"), .finalBlit = SampleShader("FinalBlit")};
        asset->builtinResources->postShaders = {.bloom = SampleShader("Bloom"), .uber = Recolor("c.grba")->GetShader()};
        const auto bloom = std::make_shared<client::Bloom>();
        bloom->intensity.overrideState = true;
        bloom->intensity.Set(1);
        glow->components = {bloom};
    }

    struct Shot {
        Camera* camera;
        Vector4 paneColor;
        bool glows = false;
        std::unique_ptr<Change> change;
    };

    int Below(int end) { return static_cast<int>(random() % static_cast<unsigned>(end)); }
    float Part() { return static_cast<float>(Below(1001)) / 1000; }

    Shot AddShot(int index, const Shot* previous) {
        Camera& added = AddCamera({Part(), Part(), Part(), Part()});
        constexpr const char* tags[] = {"MainCamera", "UICamera", "UISceneCamera", "Untagged"};
        added.owner.tag = tags[Below(4)];
        added.depth = static_cast<float>(index);
        added.clearMode = static_cast<CameraClear>(1 + Below(4));
        added.cullingMask = {1 << (8 + index)};
        added.target = targets[Below(3)];
        const float x = Part() * 0.8f, y = Part() * 0.8f;
        if (Below(2) == 0) added.viewport = {x, y, 0.1f + Part() * (0.9f - x), 0.1f + Part() * (0.9f - y)};
        if (previous && Below(3) == 0) added.viewport = previous->camera->viewport;

        Shot shot{.camera = &added, .paneColor = {0, 0, Part(), 0.5f}, .glows = Below(3) == 0};
        if (shot.glows) added.owner.AddComponent<Volume>()->profile = glow;
        if (Below(2) == 0)
            shot.change = std::make_unique<Change>(
                added, static_cast<PassEvent>(static_cast<int>(PassEvent::AfterRenderingTransparents) + Below(3)), Below(2) == 0);
        const Ref<Material> material = Material::Create(pane);
        material->properties.SetVector("_Pane", shot.paneColor);
        Add("Pane", Mesh::Quad(), material, {0, 0, 5}).owner.SetLayer(8 + index);
        return shot;
    }

    /// Draws the camera over a picture, pixel by pixel.
    static void DrawDirectly(const Shot& shot, bool isFirst, std::vector<Vector4>& picture, int pictureWidth) {
        const Rectangle area = shot.camera->GetPixelRectangle();
        const CameraClear mode = shot.camera->clearMode;
        const bool clears = mode == CameraClear::Sky || mode == CameraClear::Color || (mode == CameraClear::Depth && isFirst);
        for (float y = area.y; y < area.Top(); ++y)
            for (float x = area.x; x < area.Right(); ++x) {
                Vector4& color = picture[static_cast<std::size_t>(y) * pictureWidth + static_cast<std::size_t>(x)];
                if (clears) color = shot.camera->background.ToVector();
                const Vector2 place = (Vector2(x, y) + 0.5f - area.Position()) / area.Size();
                color = Change::Over({place, shot.paneColor.z, shot.paneColor.w}, color);
                const bool changesAfterGlow = shot.change && shot.change->event == PassEvent::AfterRenderingPostProcessing;
                if (shot.change && !changesAfterGlow) color = shot.change->Of(color);
                if (shot.glows) color = {color.y, color.x, color.z, color.w};
                if (changesAfterGlow) color = shot.change->Of(color);
            }
    }

    static std::vector<Vector4> Read(const Ref<RenderTexture>& target) {
        const std::vector<Color32> pixels = Device::Get().ReadPixels((target ? target : Screen::GetTexture())->GetGpu());
        std::vector<Vector4> picture(pixels.size());
        std::ranges::transform(pixels, picture.begin(), [](Color32 p) { return Vector4(p.r, p.g, p.b, p.a) / 255.0f; });
        return picture;
    }

    std::mt19937 random;
    const Ref<RenderTexture> targets[3] = {nullptr, RenderTexture::Create({.width = 40, .height = 30, .depthBits = 24}),
                                           RenderTexture::Create({.width = 61, .height = 47, .depthBits = 24})};
    const Ref<VolumeProfile> glow = MakeAsset<VolumeProfile>();
    const Ref<Shader> pane = Shader::Create(R"({"name": "Pane", "queue": 3000, "blend": "Alpha", "depthTest": "Always"}
---
interpolated vec2 place;
#ifdef VERTEX
void main() { place = vertexPosition.xy + 0.5; gl_Position = vec4(vertexPosition.xy * 2.0, 0.0, 1.0); }
#else
uniform vec4 _Pane;
void main() { fragmentColor = vec4(place, _Pane.ba); }
#endif
)");
};

TEST_F(AnyCamerasTest, DrawTogetherWhatTheyDrawOneByOne) {
    const int steps = Rounds(40);
    for (int step = 0; step < steps; ++step) {
        random.seed(step);
        asset->quality.isHDR = Below(2) == 0;
        asset->depthmap = static_cast<DepthMapOption>(Below(3));
        asset->MarkDirty();
        std::vector<Shot> shots;
        const int count = 2 + Below(4);
        for (int i = 0; i < count; ++i) shots.push_back(AddShot(i, shots.empty() ? nullptr : &shots.back()));

        std::vector<Vector4> expected[3];
        for (int i = 0; i < 3; ++i) expected[i] = Read(targets[i]);
        Draw();
        for (int i = 0; i < 3; ++i) {
            bool isFirst = true;
            for (const Shot& shot : shots)
                if (shot.camera->target == targets[i])
                    DrawDirectly(shot, std::exchange(isFirst, false), expected[i], targets[i] ? targets[i]->GetWidth() : width);
            const std::vector<Vector4> drawn = Read(targets[i]);
            int different = 0;
            for (std::size_t pixel = 0; pixel < drawn.size(); ++pixel)
                different += glm::any(glm::greaterThan(glm::abs(drawn[pixel] - expected[i][pixel]), Vector4(0.02f)));
            EXPECT_EQ(different, 0) << "of " << drawn.size() << " pixels; target " << i << ", step " << step;
        }
        Scene::Clear();
        FinishDestroys();
        ASSERT_FALSE(HasFailure());
    }
    EXPECT_THAT(log.WarningsAndErrors(), testing::IsEmpty());
}

}    // namespace
}    // namespace client

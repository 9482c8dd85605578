#include "engine/ui/graphics/SkeletonGraphic.h"

#include "engine/animation/DescribeAnimation.h"
#include "engine/content/AssetBundle.h"
#include "engine/content/BundleWriter.h"
#include "engine/object/Json.h"
#include "engine/ui/UIFixture.h"
#include "engine/ui/graphics/BaseMeshEffect.h"
#include "engine/ui/graphics/Mask.h"
#include "support/AllocationCounter.h"

namespace engine::skeletal {
namespace {

/// A red arm of 40 x 10 pixels that turns around its left end, on a screen that is drawn for real.
class SkeletonGraphicTest : public UIFixture {
protected:
    SkeletonGraphicTest() : UIFixture(false) {
        DescribeContent();
        DescribeAnimation();
        AddImage(Add("Ground", {0, 0, 400, 300}), black).owner.SetSiblingIndex(0);
        graphic.SetData(LoadFigure(R"({"bones": [{"name": "arm"}],
            "parts": [{"bone": "arm", "picture": "arm", "place": {"position": [20, 0]}}],
            "clips": [{"name": "turn", "length": 1, "moves": [{"bone": "arm", "angle": [[0, 0, 90, 90], [1, 90, 90, 90]]}]}]})"));
    }

    Ref<SkeletonData> LoadFigure(const std::string& skeleton) {
        const std::string places = R"({"size": [40, 10], "pictures": {"arm": [0, 0, 40, 10]}})";
        BundleWriter writer("figures");
        writer.Add("skeleton", "TextAsset", {{"file", {{"block", 0}}}}, {skeleton});
        writer.Add("places", "TextAsset", {{"file", {{"block", 0}}}}, {places});
        writer.Add("page", "Material", Json::object());
        writer.Add("atlas", "Skeletal.SkeletonAtlas", {{"places", "@places"}, {"pages", {"@page"}}});
        writer.Add("arm", "Skeletal.SkeletonData", {{"skeleton", "@skeleton"}, {"atlases", {"@atlas"}}});
        bundle = AssetBundle::LoadFromMemory(writer.Write());
        return bundle->Load<SkeletonData>("arm");
    }
    bool IsRed(int x, int y) {
        FrameCalls::RunAnimation();
        RunFrame();
        Graphics::Render();
        return Screen::ReadPixels()[y * 400 + x] == Color32(255, 0, 0);
    }

    Ref<AssetBundle> bundle;
    SkeletonGraphic& graphic = [&]() -> SkeletonGraphic& {
        SkeletonGraphic& made = *Add("Arm", {200, 100, 0, 0}).AddComponent<SkeletonGraphic>();
        made.SetColor({1, 0, 0, 1});
        return made;
    }();
};

TEST_F(SkeletonGraphicTest, ItShowsWhatItPlays) {
    EXPECT_TRUE(IsRed(230, 100));
    EXPECT_FALSE(IsRed(200, 130));
    int moves = 0;
    graphic.updateBones = [&](SkeletonGraphic*) { ++moves; };
    graphic.state->mix = 0;
    graphic.state->Play(0, "turn");
    Clock::SetStep(1);
    Clock::BeginFrame();
    EXPECT_TRUE(IsRed(200, 130));
    EXPECT_FALSE(IsRed(230, 100));
    EXPECT_GT(moves, 0);
    graphic.isFrozen = true;
    graphic.state->Stop(0);
    EXPECT_TRUE(IsRed(200, 130)) << "it does not move";
    graphic.SetData(nullptr);
    EXPECT_FALSE(IsRed(200, 130));
}

TEST_F(SkeletonGraphicTest, AnotherFigureStandsInItsOwnPose) {
    EXPECT_TRUE(IsRed(230, 100));
    graphic.SetData(LoadFigure(R"({"bones": [{"name": "tail", "rest": {"position": [0, 50]}}],
        "parts": [{"bone": "tail", "picture": "arm", "place": {"position": [20, 0]}}]})"));
    EXPECT_TRUE(IsRed(230, 150));
    EXPECT_FALSE(IsRed(230, 100));
}

TEST_F(SkeletonGraphicTest, MasksCutIt) {
    SceneObject& window = Add("Window", {190, 90, 30, 20});
    AddImage(window, {0, 0, 1, 1});
    auto& mask = *window.AddComponent<Mask>();
    graphic.owner.SetParent(&window);
    EXPECT_TRUE(IsRed(215, 100));
    EXPECT_FALSE(IsRed(230, 100));
    mask.SetEnabled(false);
    EXPECT_TRUE(IsRed(230, 100));
    window.AddComponent<RectMask2D>();
    EXPECT_TRUE(IsRed(215, 100));
    EXPECT_FALSE(IsRed(230, 100));
}

TEST_F(SkeletonGraphicTest, PlayingAllocatesNothing) {
    graphic.state->Play(0, "turn", true);
    const auto play = [] {
        for (int i = 0; i < 30; ++i) {
            FrameCalls::RunAnimation();
            RunFrame();
        }
        return CountAllocations();
    };
    play();
    const int before = play();
    EXPECT_EQ(play(), before);
}

TEST_F(SkeletonGraphicTest, ACallbackForItsMeshMayDisableIt) {
    graphic.owner.AddComponent<Shadow>();
    int calls = 0;
    graphic.generateMesh = [&](const MeshBuffers&) {
        ++calls;
        graphic.SetEnabled(false);
    };
    EXPECT_FALSE(IsRed(230, 100));
    EXPECT_EQ(calls, 1);
    graphic.generateMesh = {};
    graphic.SetEnabled(true);
    EXPECT_TRUE(IsRed(230, 100));
}

TEST_F(SkeletonGraphicTest, WrongDataShowsNothing) {
    graphic.SetData(LoadFigure("{\"bones\": 7}"));
    graphic.state->Play(0, "turn");
    EXPECT_FALSE(IsRed(230, 100));
    // Ten bones, each a hundred thousand times as large as the one before.
    Json bones = Json::array();
    for (int i = 0; i < 10; ++i)
        bones.push_back(
            {{"name", std::to_string(i)}, {"parent", i ? std::to_string(i - 1) : ""}, {"rest", {{"scale", {1e5, 1e5}}}}});
    graphic.SetData(LoadFigure(
        Json{{"bones", bones}, {"parts", {{{"bone", "9"}, {"picture", "arm"}}, {{"bone", "0"}, {"picture", "arm"}}}}}.dump()));
    EXPECT_FALSE(IsRed(5, 290));
    EXPECT_TRUE(graphic.GetRenderer().mesh->IsEmpty());
}

}    // namespace
}    // namespace engine::skeletal

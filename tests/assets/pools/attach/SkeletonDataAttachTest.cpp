/*
 * Checks that graphics showing the same figure share its data, and that the data and its parts are
 * unloaded when no graphic needs them. Show starts a load, Wait steps the frame calls, the pool
 * and the loading in turn, and WaitLong gives unused assets time to go. The tests look at a
 * graphic's data after loading and at what is left or logged after unloading.
 */
#include "assets/pools/attach/SkeletonDataAttach.h"

#include "assets/pools/typed/TypedPools.h"
#include "engine/object/FrameCalls.h"
#include "support/CapturedLog.h"
#include "support/PoolsFixture.h"

namespace client {
namespace {

class SkeletonDataAttachTest : public PoolsFixture {
protected:
    SkeletonDataAttachTest() {
        SkeletonDataAssetPools::Instance().Initialize();
        const auto text = [](const std::string& name, const std::string& content) {
            return Asset{name, "TextAsset", {{"file", {{"block", 0}}}}, {content}};
        };
        // A name with @ refers to another asset in the bundle: bird needs bones and atlas, and
        // atlas needs places and page. The entry pair lists the same atlas twice, which is enough
        // to count as two.
        Publish("figures", {text("bones", "{}"),
                            text("places", R"({"size": [8, 8]})"),
                            {"page", "Material", Json::object()},
                            {"atlas", "Skeletal.SkeletonAtlas", {{"places", "@places"}, {"pages", {"@page"}}}},
                            {"bird", "Skeletal.SkeletonData", {{"skeleton", "@bones"}, {"atlases", {"@atlas"}}}},
                            {"pair", "Skeletal.SkeletonData", {{"skeleton", "@bones"}, {"atlases", {"@atlas", "@atlas"}}}}});
    }
    ~SkeletonDataAttachTest() override { SkeletonDataAssetPools::Instance().OnGameStop(); }

    static skeletal::SkeletonGraphic& Show(const std::string& name) {
        SceneObject& object = SceneObject::Create("Figure");
        auto* graphic = object.AddComponent<skeletal::SkeletonGraphic>();
        object.AddComponent<SkeletonDataAttach>()->SetAsset("figures", name);
        return *graphic;
    }
    static void Wait(int passes = 5, double seconds = 0.05) {
        for (int i = 0; i < passes; ++i) {
            FrameCalls::RunFrame();
            SkeletonDataAssetPools::Instance().Update();
            Pass(seconds);
        }
    }
    /// Waits until unused assets have been unloaded.
    static void WaitLong() {
        UseMemory(900);
        // These are 100 passes of 5 seconds, 500 seconds in all.
        Wait(100, 5);
    }
    CapturedLog log;
};

TEST_F(SkeletonDataAttachTest, ItTakesTheFigureWhileItIsOnAndGivesItBack) {
    skeletal::SkeletonGraphic &first = Show("bird"), &second = Show("bird");
    second.owner.SetActive(false);    // before the figure is loaded, which the first one still needs
    Wait();
    ASSERT_TRUE(first.GetData());
    EXPECT_TRUE(first.GetData()->GetFigure());
    EXPECT_FALSE(second.GetData());
    second.owner.SetActive(true);
    EXPECT_EQ(second.GetData(), first.GetData()) << "at once, as it is loaded";

    Ref<skeletal::SkeletonData> bird = first.GetData();
    Destroy(&first.owner);
    WaitLong();
    EXPECT_TRUE(SkeletonDataAssetPools::Instance().TryGetSkeleton("figures", "bird")) << "the second one still shows it";
    // Gives back the hold that TryGetSkeleton took in the check above; otherwise the skeleton
    // count could not reach 0 below.
    SkeletonDataAssetPools::Instance().ReleaseSkeleton("figures", "bird");
    second.owner.GetComponent<SkeletonDataAttach>()->SetAsset("", "");
    EXPECT_FALSE(second.GetData());
    // The parts are reached through bird, so they are fetched before it is reset. These Refs do
    // not keep the assets loaded and turn empty when they are unloaded.
    const Ref<TextAsset> bones = bird->skeleton, places = bird->atlases[0]->places;
    const Ref<Material> page = bird->atlases[0]->pages[0];
    bird = nullptr;
    WaitLong();
    EXPECT_EQ(SkeletonDataAssetPools::Instance().GetSkeletonCount(), 0);
    EXPECT_FALSE(bones || places || page);

    second.owner.GetComponent<SkeletonDataAttach>()->SetAsset("figures", "bird");
    Wait();
    ASSERT_TRUE(second.GetData());
    EXPECT_TRUE(second.GetData()->GetFigure()) << "everything is loaded again";
}

TEST_F(SkeletonDataAttachTest, AFigureWithTwoAtlasesIsRefusedAndLogged) {
    skeletal::SkeletonGraphic& graphic = Show("pair");
    Wait();
    ASSERT_TRUE(graphic.GetData());
    // The data object itself arrives; only its figure is refused.
    EXPECT_FALSE(graphic.GetData()->GetFigure());
    Destroy(&graphic.owner);
    // The message is written on unloading, so the graphic must be gone and the waiting over before
    // it is counted.
    WaitLong();
    EXPECT_EQ(log.Count("[SkeletonDataAssetPools]OnUnloadAsset  Error! pair  2"), 1);
}

}    // namespace
}    // namespace client

#include "assets/pools/materials/MaterialPropertyBlocks.h"

#include "assets/pools/SceneObjects.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/particles/ParticleSystem.h"
#include "render/optimize/SRPEffect.h"
#include "render/optimize/particles/MeshParticleRenderer.h"
#include "support/AllocationCounter.h"
#include "support/PoolsFixture.h"

namespace client {
namespace {

using Blocks = MaterialPropertyBlocks;

class MaterialPropertyBlocksTest : public PoolsFixture {
protected:
    MaterialPropertyBlocksTest() {
        Publish("effects", {{"ring", "SceneObject", Effect({{"type", "ParticleSystem"}})},
                            {"flash", "SceneObject", Effect({{"type", "ParticleSystem"}, {"isLooping", false}})},
                            {"spark", "SceneObject", Effect({{"type", "MeshParticleRenderer"}, {"isLoop", false}})},
                            {"glow", "SceneObject", Effect({{"type", "MeshParticleRenderer"}, {"isLoop", true}})}});
    }
    ~MaterialPropertyBlocksTest() override {
        Blocks::isUseSharedProperytBlock = isSharedAtStart;
        Blocks::OnGameStop();
    }

    /// An effect with two renderers, the second on the same object as `player`.
    static Json Effect(const Json& player) {
        const Json renderers = {{{"renderer", "A"}}, {{"renderer", "B"}}};
        return {{"components", {{{"type", "SRPEffect"}, {"cullingRendererList", renderers}}}},
                {"children",
                 {{{"name", "A"}, {"components", {{{"type", "MeshRenderer"}}}}},
                  {{"name", "B"}, {"components", {{{"type", "MeshRenderer"}}, player}}}}}};
    }
    static Ref<SceneObject> Create(const std::string& name) {
        Ref<SceneObject> object;
        SceneObjects::Create(
            "effects", name, false, [&](int, SceneObject* made) { object = made; }, LoadPriority::Normal);
        Pass(10, 0.01);
        Blocks::Update();
        return object;
    }
    static MeshRenderer* PartOf(const Ref<SceneObject>& effect, const char* name) {
        return effect->Find(name)->GetComponent<MeshRenderer>();
    }
    static void Write(Renderer* renderer, float value, bool isShared = true) {
        Blocks::SetPropertyBlockVector(renderer, "_Value", {value, 0, 0, 0}, isShared);
    }
    static float Shown(const Renderer* renderer) {
        return renderer->GetPropertyBlock() ? renderer->GetPropertyBlock()->GetVector("_Value").x : -1;
    }
    /// The values that both renderers show after different values have been set for them in the same frame.
    static std::pair<float, float> WriteBoth(Renderer* first, Renderer* second) {
        Write(first, 1);
        Write(second, 2);
        Blocks::OnPipelineMonitorRenderBegin();
        return {Shown(first), Shown(second)};
    }

    const bool isSharedAtStart = std::exchange(Blocks::isUseSharedProperytBlock, true);
};

TEST_F(MaterialPropertyBlocksTest, CopiesHaveTheirOwnValuesUntilScriptsShareThem) {
    Blocks::isUseSharedProperytBlock = isSharedAtStart;
    const Ref<SceneObject> ring = Create("ring"), twin = Create("ring");
    EXPECT_EQ(WriteBoth(PartOf(ring, "A"), PartOf(twin, "A")), std::pair(1.0f, 2.0f));
}

TEST_F(MaterialPropertyBlocksTest, CopiesOfALoopingEffectShowWhatTheFirstOneWrites) {
    const Ref<SceneObject> ring = Create("ring"), twin = Create("ring"), flash = Create("flash"), other = Create("flash");
    ASSERT_TRUE(ring && twin && flash && other);
    Renderer *a = PartOf(ring, "A"), *b = PartOf(ring, "B"), *twinA = PartOf(twin, "A"), *twinB = PartOf(twin, "B");
    EXPECT_EQ(WriteBoth(a, twinA), std::pair(1.0f, 1.0f));
    EXPECT_EQ(WriteBoth(twinA, a), std::pair(1.0f, 1.0f)) << "the first writer of each frame counts";
    EXPECT_EQ(WriteBoth(a, b), std::pair(1.0f, 2.0f)) << "each index has its own values";
    EXPECT_EQ(WriteBoth(twinB, PartOf(flash, "B")), std::pair(1.0f, 2.0f));
    EXPECT_EQ(WriteBoth(PartOf(flash, "A"), PartOf(other, "A")), std::pair(1.0f, 2.0f)) << "one part does not loop";
    const Ref<SceneObject> spark = Create("spark"), next = Create("spark");
    EXPECT_EQ(WriteBoth(PartOf(spark, "A"), PartOf(next, "A")), std::pair(1.0f, 2.0f));
    twinA->sortingOrder = 3;
    EXPECT_EQ(WriteBoth(a, twinA), std::pair(1.0f, 2.0f));
    twinA->sortingOrder = 0;
    Blocks::isUseSharedProperytBlock = false;
    EXPECT_EQ(WriteBoth(a, twinA), std::pair(1.0f, 2.0f));
}

TEST_F(MaterialPropertyBlocksTest, AMeshParticleShowsItsOwnCellAndDoesNotKeepTheColourOfAnotherCopy) {
    const Ref<SceneObject> glow = Create("glow"), twin = Create("glow");
    ASSERT_TRUE(glow && twin);
    auto &first = *glow->Find("B")->GetComponent<MeshParticleRenderer>(),
         &second = *twin->Find("B")->GetComponent<MeshParticleRenderer>();
    first.color = {1, 0, 0, 1};
    second.color = {0, 1, 0, 1};
    first.uvAnimation = {.tiles = {2, 1}, .enable = true};
    second.uvAnimation = {.tiles = {3, 1}, .enable = true};
    const auto update = [&] {
        first.UpdateProperty();
        second.UpdateProperty();
        Blocks::OnPipelineMonitorRenderBegin();
        return PartOf(twin, "B")->GetPropertyBlock()->GetColor(GPUParticleShaderID::vertColorID);
    };
    EXPECT_EQ(update(), first.color) << "both have changed in the same frame";
    EXPECT_EQ(PartOf(twin, "B")->GetPropertyBlock()->GetVector(GPUParticleShaderID::uvAnimationSheetID),
              second.uvAnimation.GetSheet(0));
    EXPECT_EQ(update(), second.color);
}

TEST_F(MaterialPropertyBlocksTest, ACopyWithMoreRenderersDoesNotUseTheBlocksOfOthers) {
    const Ref<SceneObject> ring = Create("ring");
    Ref<SceneObject> longer;
    SceneObjects::Create(
        "effects", "ring", false, [&](int, SceneObject* made) { longer = made; }, LoadPriority::Normal);
    Pass(10, 0.01);
    ASSERT_TRUE(longer);
    SceneObject& extra = SceneObject::Create("C", longer.Get());
    longer->GetComponent<SRPEffect>()->cullingRendererList.push_back({extra.AddComponent<MeshRenderer>()});
    Blocks::Update();
    const Ref<SceneObject> next = Create("flash"), last = Create("ring");
    for (const Ref<SceneObject>& effect : {ring, next, last})
        for (const char* part : {"A", "B"})
            EXPECT_EQ(WriteBoth(extra.GetComponent<MeshRenderer>(), PartOf(effect, part)), std::pair(1.0f, 2.0f));
}

TEST_F(MaterialPropertyBlocksTest, ABlockIsAppliedOnceAFrameAndOnlyWhenWritten) {
    const Ref<SceneObject> ring = Create("ring");
    Renderer *a = PartOf(ring, "A"), *b = PartOf(ring, "B");
    Write(a, 1);
    Write(a, 2);
    Blocks::SetPropertyBlockColor(a, "_Tint", {1, 0, 0, 1}, true);
    EXPECT_EQ(Shown(a), -1) << "not before the frame is drawn";
    Blocks::OnPipelineMonitorRenderBegin();
    EXPECT_EQ(Shown(a), 1) << "the first value of a frame counts for all copies, including this one";
    EXPECT_EQ(a->GetPropertyBlock()->GetColor("_Tint"), Color(1, 0, 0, 1));
    a->SetPropertyBlock(nullptr);
    Write(b, 5, false);
    const int allocations = CountAllocations();
    Write(b, 6, false);
    Write(b, 7, false);
    EXPECT_EQ(CountAllocations(), allocations);
    Blocks::OnPipelineMonitorRenderBegin();
    EXPECT_EQ(Shown(a), -1) << "it was not written";
    EXPECT_EQ(Shown(b), 7);

    Write(a, 3);
    Write(b, 3);
    Write(nullptr, 3);
    DestroyNow(&a->owner);
    Blocks::UnRegister(b);
    Blocks::UnRegister(b);
    Blocks::OnPipelineMonitorRenderBegin();
    EXPECT_EQ(Shown(b), 7);
    EXPECT_EQ(Blocks::GetBlockCount(), 0);
}

TEST_F(MaterialPropertyBlocksTest, DestroyedEffectsLeaveNoBlockAndNoGroup) {
    for (const bool isSwitchedOff : {false, true}) {
        const Ref<SceneObject> ring = Create("ring"), twin = Create("ring"), flash = Create("flash");
        EXPECT_EQ(Blocks::GetGroupCount(), 2);
        Write(PartOf(ring, "A"), 1);
        Write(PartOf(flash, "A"), 1);
        Blocks::OnPipelineMonitorRenderBegin();
        EXPECT_EQ(Blocks::GetBlockCount(), 2);
        Blocks::isUseSharedProperytBlock = !isSwitchedOff;
        for (const Ref<SceneObject>& effect : {ring, flash, twin}) {
            EXPECT_GT(Blocks::GetGroupCount(), 0);
            SceneObjects::ReleaseInObj(effect.Get());
            Pass(10, 0.01);
            EXPECT_FALSE(effect);
        }
        EXPECT_EQ(Blocks::GetGroupCount(), 0);
        EXPECT_EQ(Blocks::GetBlockCount(), 0);
        Blocks::isUseSharedProperytBlock = true;
    }
}

TEST_F(MaterialPropertyBlocksTest, ForgottenBlocksAreReportedOnceAGame) {
    for (int game = 0; game < 2; ++game) {
        SceneObject& object = SceneObject::Create("Many");
        for (int i = 0; i < 10002; ++i) Write(object.AddComponent<MeshRenderer>(), 1);
        Blocks::OnGameStop();
        DestroyNow(&object);
    }
    const std::string line = "[MaterialPropertyBlocks] GetOrNewMaterialPropertyBlock, 数量超过预期值10000，可能已经泄漏！10001";
    EXPECT_THAT(log.WarningsAndErrors(), testing::ElementsAre(line, line));
}

}    // namespace
}    // namespace client

/*
 * Checks how memory use is turned into a state, into decisions to unload or destroy, and into
 * sweeps of a full device, and how the sizes of tags and assets are counted. The fixture replaces
 * the measuring function by one that reports a chosen number of megabytes. Measure sets that
 * number, moves the clock and then calls Update, so the state can be read right after it.
 */
#include "assets/delivery/resident/WebGLMemory.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/ui/graphics/Sprite.h"
#include "support/DeliveryFixture.h"

namespace client {
namespace {

class MemoryTest : public DeliveryFixture {
protected:
    MemoryTest() {
        WebGLMemory::measure = [] { return MemoryUse{used * 1024 * 1024, 0}; };
    }
    // The measuring function is static and outlives the test, so the real one must be put back.
    ~MemoryTest() override { WebGLMemory::measure = MemoryUse::Read; }

    static void Measure(std::int64_t megabytes, double seconds = 1.01) {
        used = megabytes;
        NextFrame(seconds);
        WebGLMemory::Update();
    }
    // Static because the lambda above captures nothing and must still reach it.
    static inline std::int64_t used = 0;
};

TEST_F(MemoryTest, UnusedAssetsGoEarlierTheFullerTheDeviceIs) {
    struct Case {
        std::int64_t megabytes;
        MemoryState state;
        float part;
        bool unloadsWarm, unloadsDangerous;
    };
    // The order must rise: unloading goes on for a while after use has fallen, so 599 after a
    // fuller case would still ask for it.
    const Case cases[] = {
        {599, MemoryState::Safe, 0, false, false},     {610, MemoryState::Warm, 0.1f, true, false},
        {700, MemoryState::Warm, 0.3f, true, false},   {815, MemoryState::Dangerous, 0.55f, true, true},
        {1250, MemoryState::Crash, 0.95f, true, true},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.megabytes);
        Measure(test.megabytes);
        EXPECT_EQ(WebGLMemory::memoryState, test.state);
        EXPECT_NEAR(WebGLMemory::curKillLessHpPercent, test.part, 0.001f);
        EXPECT_EQ(WebGLMemory::IsNeedUnloadAsset(AssetUnloadPolicy::Normal), test.state > MemoryState::Safe);
        EXPECT_EQ(WebGLMemory::IsNeedUnloadAsset(AssetUnloadPolicy::UnloadInMemWarm), test.unloadsWarm);
        EXPECT_EQ(WebGLMemory::IsNeedUnloadAsset(AssetUnloadPolicy::UnloadInMemDangerous), test.unloadsDangerous);
        EXPECT_FALSE(WebGLMemory::IsNeedUnloadAsset(AssetUnloadPolicy::NotUnload));
        EXPECT_TRUE(WebGLMemory::IsNeedDestroy(GoDestroyPolicy::Normal));
        EXPECT_EQ(WebGLMemory::IsNeedDestroy(GoDestroyPolicy::DestroyInMemDangerous), test.unloadsDangerous);
    }
    // This is 4 seconds after the last full measurement, within the five; the next call makes it
    // 6.
    Measure(100, 4);
    EXPECT_EQ(WebGLMemory::memoryState, MemoryState::Safe);
    EXPECT_TRUE(WebGLMemory::IsNeedUnloadAsset(AssetUnloadPolicy::Normal)) << "unloading continues for five seconds";
    Measure(100, 2);
    EXPECT_FALSE(WebGLMemory::IsNeedUnloadAsset(AssetUnloadPolicy::Normal));
}

TEST_F(MemoryTest, AFullDeviceIsSweptAfterFiveSecondsAndThenEveryFifteen) {
    std::string sweeps;
    for (int second = 0; second < 40; ++second) {
        log.Clear();
        Measure(second == 30 ? 100 : 1300);
        if (log.Count("[WebGLMemory] UpdateCrash，达到崩溃值 1300/1200") > 0) sweeps += std::to_string(second) + " ";
    }
    // Steps last 1.01 seconds. Full since step 0, the device is swept at step 5 (5.05 seconds) and
    // again 15.15 seconds later, at 20. The drop at step 30 starts the wait anew: full from 31, it
    // is swept at 36, not at 35.
    EXPECT_EQ(sweeps, "5 20 36 ");
}

TEST_F(MemoryTest, EachMemoryTagWarnsAboveItsLimit) {
    WebGLMemory::IncMemoryTagSize(MemoryTag::SceneTexture, 61 * 1024 * 1024);
    WebGLMemory::IncMemoryTagSize(MemoryTag::Defualt, 2000000000);
    EXPECT_TRUE(WebGLMemory::IsMemoryTagWarming(MemoryTag::SceneTexture));
    EXPECT_FALSE(WebGLMemory::IsMemoryTagWarming(MemoryTag::Defualt));
    WebGLMemory::DecMemoryTagSize(MemoryTag::SceneTexture, 2 * 1024 * 1024);
    EXPECT_FALSE(WebGLMemory::IsMemoryTagWarming(MemoryTag::SceneTexture));

    // Each step fits into a signed 32-bit number, but the sum of 4000000000 doesn't: it would
    // become -294967296 and raise no warning.
    for (int i = 0; i < 2; ++i) WebGLMemory::IncMemoryTagSize(MemoryTag::SceneMesh, 2000000000);
    EXPECT_TRUE(WebGLMemory::IsMemoryTagWarming(MemoryTag::SceneMesh)) << "a total over 32 bits must not wrap";
    for (int i = 0; i < 2; ++i) WebGLMemory::DecMemoryTagSize(MemoryTag::SceneMesh, 2000000000);
    EXPECT_EQ(WebGLMemory::GetMemoryTagSize(MemoryTag::SceneMesh), 0);
}

TEST_F(MemoryTest, SizesOfAssetsAreThoseOnAPhone) {
    DescribeGraphics();
    EXPECT_EQ(WebGLMemory::CalcTextureSize(1024, 1024, 6, true), 629143);
    EXPECT_EQ(WebGLMemory::CalcTextureSize(1024, 1024, 8, false), 262144);
    Sprite::Describe();
    EXPECT_EQ(WebGLMemory::CalcAssetMemSize(Texture::Create(64, 32).Get()), 64 * 32 * 4);
    // A sprite counts as much as its texture. The half-float target below has four channels of 2
    // bytes, so 10 * 10 * 8 = 800.
    EXPECT_EQ(WebGLMemory::CalcAssetMemSize(Sprite::Create(Texture::Create(64, 32)).Get()), 64 * 32 * 4);
    EXPECT_EQ(WebGLMemory::CalcAssetMemSize(
                  RenderTexture::Create({.width = 10, .height = 10, .format = TextureFormat::RgbaHalf}).Get()),
              800);
    const Ref<Mesh> mesh = MakeAsset<Mesh>();
    mesh->positions.resize(100);
    mesh->normals.resize(100);
    mesh->uvs[0].resize(100);
    mesh->colors.resize(100);
    mesh->SetIndices(std::vector<std::uint32_t>(300));
    EXPECT_EQ(WebGLMemory::CalcAssetMemSize(mesh.Get()), 7000);
    EXPECT_EQ(WebGLMemory::CalcAssetMemSize(nullptr), 0);
}

}    // namespace
}    // namespace client

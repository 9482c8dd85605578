#include "engine/graphics/GraphicsFixture.h"
#include "engine/graphics/volumes/VolumeStack.h"
#include "engine/object/Describe.h"
#include "engine/object/Json.h"
#include "support/AllocationCounter.h"

namespace engine {
namespace {

enum class RainKind { Drizzle, Shower };

class Rain final : public VolumeComponent {
public:
    const TypeInfo& GetRecordType() const override { return TypeOf<Rain>(); }

    FloatParameter strength{0.5f, 0, 10};
    IntParameter drops{4, 1, 12};
    BoolParameter isWet{true};
    ColorParameter tint{Color{1, 1, 1, 1}};
    TextureParameter puddles;
    VolumeParameter<RainKind> kind;

    static void Describe() {
        DescribeEnum<RainKind>("RainKind", {{"Drizzle", RainKind::Drizzle}, {"Shower", RainKind::Shower}});
        Description<Rain>("Rain")
            .Base<VolumeComponent>()
            .Stored("strength", &Rain::strength)
            .Stored("drops", &Rain::drops)
            .Stored("isWet", &Rain::isWet)
            .Stored("tint", &Rain::tint)
            .Stored("puddles", &Rain::puddles)
            .Stored("kind", &Rain::kind);
    }
};

class VolumeTest : public GraphicsFixture {
protected:
    VolumeTest() : GraphicsFixture(true) { Rain::Describe(); }

    static Volume& AddVolume(const char* rain, int priority = 0, int layer = 0) {
        SceneObject& owner = SceneObject::Create("Volume");
        owner.SetLayer(layer);
        Volume& volume = *owner.AddComponent<Volume>();
        volume.priority = priority;
        volume.profile = MakeAsset<VolumeProfile>();
        Json component = Json::parse(rain);
        component["type"] = "Rain";
        ReadFields(volume.profile.Get(), TypeOf<VolumeProfile>(), Json{{"components", {component}}}, NoReferences());
        return volume;
    }
    const Rain& Blend(Vector3 place = {}, LayerMask layers = {1}) {
        stack.Update(place, layers);
        return *stack.Find<Rain>();
    }

    VolumeStack stack;
};

TEST_F(VolumeTest, AreBlendedByPriorityWeightLayerAndOverride) {
    stack.Update({}, {});
    EXPECT_FALSE(stack.Find<Rain>());

    // The volume with the higher priority is created first: priority decides, not age. It leaves some values to the other one.
    Volume& later = AddVolume(R"({"strength": 4, "kind": "Shower"})", 2);
    AddVolume(R"({"strength": 2, "isWet": false, "tint": [0, 0, 0, 1], "drops": null})", 1);
    EXPECT_EQ(Blend().strength.Get(), 4);
    EXPECT_FALSE(Blend().isWet.Get());
    EXPECT_EQ(Blend().drops.Get(), 4);
    EXPECT_EQ(Blend().tint.Get(), (Color{0, 0, 0, 1}));

    later.weight = 0.25f;
    EXPECT_EQ(Blend().strength.Get(), 2.5f);
    EXPECT_EQ(Blend().kind.Get(), RainKind::Shower);    // two kinds can't be blended
    later.weight = 7;
    EXPECT_EQ(Blend().strength.Get(), 4);
    for (const float nothing : {0.0f, -1.0f, std::numeric_limits<float>::quiet_NaN()}) {
        later.weight = nothing;
        EXPECT_EQ(Blend().strength.Get(), 2) << nothing;
        EXPECT_EQ(Blend().kind.Get(), RainKind::Drizzle) << nothing;
    }

    later.weight = 1;
    later.owner.SetLayer(5);
    EXPECT_EQ(Blend().strength.Get(), 2);
    EXPECT_EQ(Blend({}, {1 << 5}).strength.Get(), 4);
    EXPECT_TRUE(Blend({}, {1 << 5}).isWet.Get());
}

TEST_F(VolumeTest, GoBackToTheDefaultsWithoutAnOverride) {
    Volume& volume = AddVolume(R"({"strength": 4, "drops": 9})");
    EXPECT_EQ(Blend().strength.Get(), 4);
    volume.profile->components[0]->active = false;
    EXPECT_EQ(Blend().strength.Get(), 0.5f);
    volume.profile->components[0]->active = true;
    volume.profile->Find<Rain>()->strength.overrideState = false;
    EXPECT_EQ(Blend().strength.Get(), 0.5f);
    EXPECT_EQ(Blend().drops.Get(), 9);
    volume.SetEnabled(false);
    EXPECT_EQ(Blend().drops.Get(), 4);
    volume.SetEnabled(true);
    EXPECT_EQ(Blend().drops.Get(), 9);
    volume.profile->components.push_back(nullptr);
    DestroyNow(volume.profile);
    EXPECT_EQ(Blend().drops.Get(), 4);
}

TEST_F(VolumeTest, FadeInTowardsTheirBox) {
    Volume& volume = AddVolume(R"({"strength": 8.5})");
    volume.isGlobal = false;
    volume.size = {4, 4, 4};
    volume.center = {10, 0, 0};
    EXPECT_EQ(Blend({12, 1, -2}).strength.Get(), 8.5f);
    EXPECT_EQ(Blend({12.01f, 0, 0}).strength.Get(), 0.5f);
    volume.blendDistance = 4;
    EXPECT_EQ(Blend({14, 0, 0}).strength.Get(), 4.5f);
    EXPECT_EQ(Blend({10, 0, 6}).strength.Get(), 0.5f);
}

TEST_F(VolumeTest, KeepTheirValuesWithinBounds) {
    const auto rain = AddVolume(R"({"strength": 11, "drops": 0})").profile->Find<Rain>();
    EXPECT_EQ(rain->strength.Get(), 10);
    EXPECT_EQ(rain->drops.Get(), 1);
    rain->strength.Set(-1);
    EXPECT_EQ(rain->strength.Get(), 0);
    rain->strength.Set(std::numeric_limits<float>::quiet_NaN());
    EXPECT_EQ(rain->strength.Get(), 0);
}

TEST_F(VolumeTest, AllocateNothingOnceTheyAreKnown) {
    AddVolume(R"({"strength": 4})", 1);
    AddVolume(R"({"strength": 2})");
    Blend();
    const int before = CountAllocations();
    Blend();
    EXPECT_EQ(CountAllocations(), before);
}

}    // namespace
}    // namespace engine

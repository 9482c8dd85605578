/*
 * Checks when registered features run: for which camera, at which event, under which settings, and
 * what happens if the list changes meanwhile. Small features write their names into one shared
 * string, so a test can compare the order of calls as text. Look chooses the camera of the
 * context, Run executes one event and returns the notes of that event alone, and EndFrame closes
 * the frame, which is when postponed changes are applied. The registry is shared by the whole
 * program, so the fixture restarts it first.
 */
#include "engine/graphics/GraphicsFixture.h"
#include "render/features/DescribeFeatures.h"
#include "render/features/Features.h"
#include "render/features/ISkybox.h"
#include "render/pipeline/Cameras.h"
#include "render/pipeline/PipelineContext.h"

namespace client {
namespace {

/// Records its name whenever it runs.
class NotedFeature final : public IFeature {
public:
    NotedFeature(std::string& notes, std::string name, std::string_view type = "Type")
        : notes(notes), name(std::move(name)), type(type) {}
    void Execute(ProcessStep processStep, PipelineContext&) override {
        // Steps add their number, as in "a0 ", which tells them apart from events.
        notes += name + std::to_string(static_cast<int>(processStep)) + " ";
    }
    void Execute(PassEvent, PipelineContext&) override {
        notes += name + " ";
        // The name is noted first, so it is there even if the action throws.
        if (action) action();
    }
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return flags; }
    std::string_view GetFeatureType() const override { return type; }

    AttributeFlag flags = AttributeFlag::None;
    std::function<void()> action;

private:
    std::string& notes;
    std::string name;
    std::string_view type;
};

class FeaturesTest : public GraphicsFixture {
protected:
    static constexpr PassEvent opaques = PassEvent::AfterRenderingOpaques;
    static constexpr CameraTagFlag main = CameraTagFlag::MainCamera;

    FeaturesTest() : GraphicsFixture(true) {
        DescribeFeatures();
        features.Dispose();
        features.Initialize();
        Cameras::SetCameras({});
        context.featuresSetting = MakeAsset<FeaturesSettings>();
        context.srpFeaturesSettings = MakeAsset<SrpFeaturesProfile>();
    }
    void AddAlways(NotedFeature& feature, CameraTagFlag tags = main, PassEvent passEvent = opaques) {
        // The last argument lets the feature run without an entry in the profile. Tests about
        // settings pass false instead.
        features.AddFeature(&feature, tags, passEvent, false, nullptr, true);
    }
    std::string Run(PassEvent passEvent = opaques) {
        notes.clear();
        features.Execute(passEvent, context);
        return notes;
    }
    void EndFrame() { features.Execute(ProcessStep::MonitorRenderEnd, context); }
    Camera& Look(const std::string& tag) {
        Camera& camera = AddCamera();
        camera.owner.tag = tag;
        context.SetCamera(camera);
        return camera;
    }

    // The notes must be declared before the features, which keep a reference to them.
    std::string notes;
    Features& features = Features::Instance();
    PipelineContext context;
    NotedFeature a{notes, "a"}, b{notes, "b"}, c{notes, "c"};
};

TEST_F(FeaturesTest, AFeatureServesTheCamerasThatItWasAddedFor) {
    Camera& camera = Look("MainCamera");
    Cameras::s_mainCamera = &camera;
    Camera& other = Look("Other");
    AddAlways(a, CameraTagFlag::MainCamera | CameraTagFlag::UICamera);
    // All three features have the type "Type". This entry lets b and c run, which are registered
    // without the permission to run unlisted.
    context.srpFeaturesSettings->components.push_back(std::make_shared<SrpFeaturesComponent>());
    context.srpFeaturesSettings->components.back()->typeFeatureFullName = "Type";
    features.AddFeature(&b, &camera, opaques, false);
    features.AddFeature(&c, &other, opaques, false);

    // Look has made the second camera the current one.
    EXPECT_EQ(Run(), "c ");
    context.SetCamera(camera);
    EXPECT_EQ(Run(), "a b ");
    EXPECT_EQ(Run(PassEvent::AfterRenderingTransparents), "");
    Look("MainCamera");    // features of the first main camera also run for a later one
    EXPECT_EQ(Run(), "a b ");
    Look("UICamera");
    EXPECT_EQ(Run(), "a ");
    // This is a new camera with the old tag. c was added for one particular camera and not for a
    // tag, so it stays silent.
    Look("Other");
    EXPECT_EQ(Run(), "");
}

TEST_F(FeaturesTest, AFeatureOfTheUILeavesALaterMainCameraAlone) {
    AddAlways(a, CameraTagFlag::UICamera);    // before the login there is no main camera
    Look("MainCamera");
    EXPECT_EQ(Run(), "");
}

TEST_F(FeaturesTest, QualityDecidesWhatRuns) {
    struct OwnSetting final : SrpFeaturesComponent {
        const TypeInfo& GetRecordType() const override { return TypeOf<OwnSetting>(); }
    };
    Look("MainCamera");
    NotedFeature listed(notes, "listed", "Listed"), inactive(notes, "inactive", "Inactive"), unknown(notes, "unknown", "Unknown");
    for (NotedFeature* feature : {&listed, &inactive, &unknown}) features.AddFeature(feature, main, opaques, false);
    // These three depend on a named setting instead of an entry in the profile.
    features.AddFeature(&a, main, opaques, "Fog", false);
    features.AddFeature(&b, main, opaques, "Flare", false);
    features.AddFeature(&c, main, opaques, "Unheard", false);

    SrpFeaturesProfile& profile = *context.srpFeaturesSettings;
    const auto list = [&](auto component, const char* type, bool isActive) {
        component->typeFeatureFullName = type;
        component->active = isActive;
        profile.components.push_back(component);
    };
    // OnLoaded drops this empty entry, so the others move up: afterwards index 0 is OwnSetting and
    // index 2 the inactive one.
    profile.components.push_back(nullptr);
    list(std::make_shared<OwnSetting>(), "Listed", true);
    list(std::make_shared<SrpFeaturesComponent>(), "Listed", false);    // the first one decides
    list(std::make_shared<SrpFeaturesComponent>(), "Inactive", false);
    profile.OnLoaded();
    BaseFeatureSetting fog, flare;
    fog.enable = true;
    context.featuresSetting->AddFeatureSetting("Fog", &fog);
    context.featuresSetting->AddFeatureSetting("Flare", &flare);
    // A null setting doesn't replace the one already there: b runs below as soon as flare is
    // enabled.
    context.featuresSetting->AddFeatureSetting("Flare", nullptr);

    // Unknown has no entry in the profile, b has a disabled setting and c none at all, so they are
    // left out.
    EXPECT_EQ(Run(), "listed a ");
    flare.enable = true;
    profile.components[2]->active = true;    // has no effect yet, as the result is cached
    // The switch of a named setting is read anew at each run, unlike the entries of the profile.
    EXPECT_EQ(Run(), "listed a b ");
    profile.OnValidate();
    EXPECT_EQ(Run(), "listed inactive a b ");
    context.srpFeaturesSettings = nullptr;
    // Without a profile the features that need an entry stop, while those with named settings go
    // on.
    EXPECT_EQ(Run(), "a b ");

    // Settings are found by their own class, not by their base class.
    EXPECT_EQ(profile.GetCom<OwnSetting>(), profile.components[0].get());
    // The entry at index 0 is derived from the requested class and comes first, but is passed
    // over.
    EXPECT_EQ(profile.GetCom<SrpFeaturesComponent>(), profile.components[1].get());
    profile.components.resize(1);
    EXPECT_FALSE(profile.Has(TypeOf<SrpFeaturesComponent>()));
}

TEST_F(FeaturesTest, OfSingleFeaturesOneOfATypeRunsAtEachEvent) {
    Look("MainCamera");
    NotedFeature other(notes, "other", "Other");
    // c gets no flags, so it runs beside a although both have the same type.
    a.flags = b.flags = other.flags = AttributeFlag::SingleInPassEvent | AttributeFlag::DepthMap;
    for (NotedFeature* feature : {&a, &b, &c, &other}) AddAlways(*feature);
    AddAlways(b, main, PassEvent::AfterRenderingTransparents);
    // a comes first and keeps out b, which has the same type. The other type is counted
    // separately.
    EXPECT_EQ(Run(), "a c other ");
    EXPECT_EQ(Run(PassEvent::AfterRenderingTransparents), "b ");
    // The choice is made again at each event, so the earlier runs of this frame don't count.
    EXPECT_EQ(Run(), "a c other ");
    // The flags of the features are combined into one value.
    EXPECT_EQ(features.GetAttributeFlag(context), AttributeFlag::SingleInPassEvent | AttributeFlag::DepthMap);
}

TEST_F(FeaturesTest, ATriggerIsAskedOnceAFrame) {
    struct Trigger final : IFeatureTrigger {
        // Says no when first asked and yes the second time, so the result reveals how often it was
        // asked.
        bool OnCheckTrigger(PipelineContext&) override { return ++asked % 2 == 0; }
        int asked = 0;
    } trigger;
    Look("MainCamera");
    features.AddFeature(&a, main, opaques, false, &trigger, true);
    EXPECT_EQ(Run(), "");
    // A second question would have been answered with yes. The first answer holds until the frame
    // ends.
    EXPECT_EQ(Run(), "");
    EndFrame();
    EXPECT_EQ(Run(), "a ");
    EXPECT_EQ(trigger.asked, 2);
}

TEST_F(FeaturesTest, EachRegistrationGetsAllSteps) {
    Look("MainCamera");
    AddAlways(a);
    AddAlways(a, main, PassEvent::AfterRenderingTransparents);
    AddAlways(b, CameraTagFlag::UICamera);
    for (int step = 0; step < 6; ++step) features.Execute(static_cast<ProcessStep>(step), context);
    // a is registered at two events and gets each step twice. b belongs to another camera: it gets
    // steps 0, 4 and 5, but not steps 1 to 3, which go to the features of the current camera.
    EXPECT_EQ(notes, "a0 a0 b0 a1 a1 a2 a2 a3 a3 a4 a4 b4 a5 a5 b5 ");
}

TEST_F(FeaturesTest, ChangesFromInsideAFeatureCountFromTheNextFrameOn) {
    Look("MainCamera");
    AddAlways(a);
    AddAlways(b);
    a.action = [&] {
        a.action = nullptr;
        AddAlways(c);
        features.RemoveFeature(&b);
    };
    EXPECT_EQ(Run(), "a b ");
    // Still the same frame: c waits for its first run, and the removed b goes on until the frame
    // is over.
    EXPECT_EQ(Run(), "a b ");
    EndFrame();
    EXPECT_EQ(Run(), "a c ");

    // The last call counts.
    a.action = [&] {
        a.action = nullptr;
        features.RemoveFeature(&c);
        AddAlways(c);
        AddAlways(b);
        features.RemoveFeature(&b);
    };
    Run();
    EndFrame();
    // For c the last call was to add it, for b to remove it.
    EXPECT_EQ(Run(), "a c ");

    // Also if the call comes from outside, before that frame is over.
    a.action = [&] { features.RemoveFeature(&c); };
    Run();
    a.action = nullptr;
    // c is still registered at this time. The call cancels the waiting removal and must not be
    // reported as a duplicate.
    AddAlways(c);
    EndFrame();
    EXPECT_EQ(Run(), "a c ");
    EXPECT_TRUE(log.WarningsAndErrors().empty());
}

TEST_F(FeaturesTest, AFeatureMayRemoveAndDestroyAnotherOne) {
    Look("MainCamera");
    auto gone = std::make_unique<NotedFeature>(notes, "gone");
    AddAlways(a);
    AddAlways(*gone);
    AddAlways(b);
    a.action = [&] {
        features.RemoveFeature(gone.get());
        gone.reset();
    };
    // In the test above a removed feature still ran until the end of the frame. This one no longer
    // exists, so it must be skipped at once, in the middle of the event.
    EXPECT_EQ(Run(), "a b ");
    EndFrame();
    EXPECT_EQ(Run(), "a b ");
}

TEST_F(FeaturesTest, AfterAnExceptionEverythingGoesOn) {
    Look("MainCamera");
    a.flags = AttributeFlag::SingleInPassEvent;
    AddAlways(a);
    a.action = [&] {
        // This change is still waiting when the exception leaves the event.
        AddAlways(b);
        throw std::runtime_error("broken");
    };
    EXPECT_THROW(Run(), std::runtime_error);
    a.action = nullptr;
    // The beginning of a frame also applies waiting changes, so b gets in without the end of the
    // last one.
    features.Execute(ProcessStep::MonitorRenderBegin, context);    // the failed frame did not reach its end
    EXPECT_EQ(Run(), "a b ");
    features.RemoveFeature(&a);
    // The removal works at once, so the registry no longer believes that it is inside an event.
    EXPECT_EQ(Run(), "b ");
}

TEST_F(FeaturesTest, WrongRegistrationsAreRefusedWithALine) {
    features.AddFeature(nullptr, main, opaques, false);
    // The cast selects the overload for a camera; a bare nullptr would not tell which one is
    // meant.
    features.AddFeature(&a, static_cast<Camera*>(nullptr), opaques, false);
    AddAlways(a);
    // Another camera tag doesn't help: a feature may be registered only once at the same event.
    AddAlways(a, CameraTagFlag::UICamera);
    EXPECT_THAT(log.WarningsAndErrors(),
                testing::ElementsAre("[Features] AddFeature，feauter is null",
                                     "[Features] camera 不存在，考虑改用带CameraTagFlag 参数的AddFeature接口",
                                     "[Features] AddFeature，不允许重复添加Feature到同个pass中"));
}

TEST_F(FeaturesTest, ARestartForgetsTheFeaturesAndKeepsTheSky) {
    struct Sky final : ISkybox {
        bool Draw(PipelineContext&) override { return true; }
    };
    auto sky = std::make_unique<Sky>();
    Look("MainCamera");
    AddAlways(a);
    features.AddOverrideSkybox(*sky);
    features.Dispose();
    features.Initialize();
    EXPECT_EQ(Run(), "");
    EXPECT_EQ(features.GetOVerrideSkybox(), sky.get());
    sky.reset();
    // The registry notices that the sky is destroyed and returns null instead of a dangling
    // pointer.
    EXPECT_EQ(features.GetOVerrideSkybox(), nullptr);
}

}    // namespace
}    // namespace client

/*
 * Checks the two components that freeze the view of the world into a UI image so that the world's
 * camera can rest. The tests draw whole frames, read the picture of the world from the pipeline
 * and compare it with the texture in the image, exactly for sharp snapshots and by average colour
 * for blurred ones. A snapshot is requested in one frame and finished in later ones, so the number
 * of frames between a request and an expectation matters. After each test all borrowed render
 * textures must have been returned, even if a component was destroyed halfway.
 */
#include <numeric>

#include "actors/DescribeActors.h"
#include "actors/screen/CameraSnapshot.h"
#include "actors/screen/UICameraSnapshotV9.h"
#include "core/schedule/Scheduler.h"
#include "engine/lua/Modules.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Json.h"
#include "engine/ui/UI.h"
#include "render/Sheet.h"
#include "render/features/DrawPass.h"
#include "render/targets/RenderTextures.h"
#include "support/Evaluate.h"

namespace client {
namespace {

/// A world of two boxes, and a UI image for the snapshot.
class SnapshotTest : public PictureFixture {
protected:
    SnapshotTest() {
        DescribeUI();
        DescribeActors();
        Scheduler::Describe();
        asset->builtinResources->featureMaterials.blur = Material::Create(SampleShader("Blur"));
        asset->srpFeaturesSetting = MakeAsset<SrpFeaturesProfile>();
        // The snapshots rely on these features of the pipeline, which are recognised by their type
        // names.
        for (const char* type : {"SrpEngine.Feature.Blur", "SrpEngine.Feature.Grab", "GrabV9"}) {
            asset->srpFeaturesSetting->components.push_back(std::make_shared<SrpFeaturesComponent>());
            asset->srpFeaturesSetting->components.back()->typeFeatureFullName = type;
        }
        camera.GetTransform().SetPosition({0, 0, -4});
        for (const auto& [color, x] : {std::pair(red, -1.5f), std::pair(green, 1.2f)}) {
            MeshRenderer& box = Add("Box", Mesh::Cube(), Paint(color), {x, 0.3f, 0});
            box.GetTransform().SetEuler({20, 30, 40});
            // Without this layer the boxes would be missing from the pictures of
            // UICameraSnapshotV9.
            box.renderingLayers |= UICameraSnapshotV9::pictureLayer;
        }
        // CameraSnapshot is given no image; it finds its background in this hierarchy, so the
        // names matter.
        SceneObject& layer = SceneObject::Create("UILayer", &SceneObject::Create("GameRoot"));
        background = &SceneObject::Create("SnapShotBackground", &layer);
        // As large as the picture of the camera, so that a sharp snapshot can be compared pixel by
        // pixel.
        background->AddComponent<RectTransform>()->SetSizeDelta({width, height});
    }

    // Keeps the order of a real frame: updates, drawing, the work that waits for the end of the
    // frame, and last the pending destructions.
    static void RunFrame() {
        FrameCalls::RunFrame();
        Draw();
        FrameCalls::RunEndOfFrame();
        FinishDestroys();
    }
    // The fixture adds no RawImage. This may be called only after a snapshot, or the test itself,
    // has added one.
    RawImage& Image() { return *background->GetComponent<RawImage>(); }
    static Sheet Shown(const RawImage& image) { return Sheet::Of(*image.GetTexture()); }
    static Vector3 Average(const Sheet& sheet) {
        return std::accumulate(sheet.texels.begin(), sheet.texels.end(), Vector3()) / static_cast<float>(sheet.texels.size());
    }

    Ref<SceneObject> background;
};

TEST_F(SnapshotTest, TheSnapshotShowsTheWorldWhileItsCameraIsOff) {
    // A portrait, which is drawn in each frame and must not replace the snapshot. It shows nothing but the sky.
    Camera& portrait = AddCamera(blue);
    portrait.GetTransform().SetPosition({0, 0, 50});
    portrait.target = RenderTexture::Create({.width = 8, .height = 8, .depthBits = 24});
    std::optional<PictureReader> reader(PassEvent::BeforeRenderingPostProcessing);
    RunFrame();
    const Sheet world = *std::exchange(reader->picture, {});
    auto& snapshot = *camera.owner.AddComponent<CameraSnapshot>();
    // The third round expects a blur though it does not set needBlur again, so the setting must
    // apply to one snapshot only.
    for (const bool isBlurred : {true, false, true}) {
        if (!isBlurred) ReadFields(&snapshot, TypeOf<CameraSnapshot>(), ParseJson(R"({"needBlur": false})"), NoReferences());
        snapshot.SnapShot();
        // A second request in the same frame must change nothing.
        snapshot.SnapShot();
        // The world is still drawn in the first frame, from which the snapshot is taken. The
        // camera goes off in the second.
        RunFrame();
        EXPECT_TRUE(camera.IsEnabled());
        RunFrame();
        EXPECT_FALSE(camera.IsEnabled());
        const float difference = Shown(Image()).GreatestDifference(world);
        if (isBlurred)
            EXPECT_GT(difference, 0.2f);
        else
            EXPECT_EQ(difference, 0);
        // Even if blurred, the average colour is that of the world.
        EXPECT_LT(glm::distance(Average(Shown(Image())), Average(world)), 0.02f);
        snapshot.DelSnapShotImg();
        EXPECT_FALSE(Image().GetTexture() || Image().IsEnabled());
        RunFrame();
        EXPECT_EQ(reader->picture->GreatestDifference(world), 0);
    }
    // The phone is turned meanwhile.
    snapshot.SnapShot();
    RunFrame();
    RunFrame();
    // With the new size the old picture no longer fits, so it is taken again in the new format.
    // The camera rests again one frame later.
    background->GetComponent<RectTransform>()->SetSizeDelta({height, width});
    RunFrame();
    EXPECT_EQ(Image().GetTexture()->GetWidth(), height);
    EXPECT_LT(glm::distance(Average(Shown(Image())), Average(world)), 0.02f);
    RunFrame();
    EXPECT_FALSE(camera.IsEnabled());
    snapshot.DelSnapShotImg();
    background->GetComponent<RectTransform>()->SetSizeDelta({width, height});
    // The world's camera may be off during a cutscene.
    camera.SetEnabled(false);
    // Deleting a snapshot restores the camera to the state in which it was found, which here means
    // off.
    snapshot.SnapShot();
    snapshot.DelSnapShotImg();
    EXPECT_FALSE(camera.IsEnabled());
    camera.SetEnabled(true);
    // The camera of the next map takes a snapshot before this one is destroyed.
    snapshot.SnapShot();
    auto& next = *AddCamera().owner.AddComponent<CameraSnapshot>();
    next.SnapShot();
    const Ref<Texture> shown = Image().GetTexture();
    // The older component gives back its own camera but must leave the image alone, since that
    // shows the picture of its successor by now.
    DestroyNow(&snapshot);
    EXPECT_TRUE(camera.IsEnabled());
    EXPECT_EQ(Image().GetTexture(), shown);
    DestroyNow(&next);
    EXPECT_FALSE(Image().GetTexture() || Image().IsEnabled());
    EXPECT_EQ(RenderTexturePool::CountLent(), 0);
}

TEST_F(SnapshotTest, AfterABlurredSnapshotScriptsMayHideTheWorld) {
    lua::ScriptReader noFiles;
    lua::State state(noFiles);
    // Tell adds 1 for a picture and 100 for none, so the sum reveals how it was called. It then
    // raises an error, which must not disturb the frame.
    EXPECT_EQ(Evaluate(state,
                       "closed, told = 0, 0 function Close() closed = closed + 1 end "
                       "function Tell(picture) told = told + (picture and 1 or 100) error 'on purpose' end"),
              "nil");
    RunFrame();
    auto& snapshot = *camera.owner.AddComponent<UICameraSnapshotV9>();
    snapshot.SetCloseMainCameraFunc(state.GetFunction("Close"));
    auto& image = *background->AddComponent<RawImage>();
    PictureReader reader(PassEvent::BeforeRenderingPostProcessing);
    // The script may hide the world only when the blurred picture is ready: Close has not run
    // after the first frame and has run once after the third.
    snapshot.SnapShot(&image);
    RunFrame();
    const Sheet world = *reader.picture;
    EXPECT_EQ(Evaluate(state, "return closed"), "0");
    RunFrame();
    RunFrame();
    EXPECT_EQ(Evaluate(state, "return closed"), "1");
    EXPECT_LT(glm::distance(Average(Shown(image)), Average(world)), 0.02f);

    // A sharp snapshot. Only the first of several calls in a frame gets its callback. Objects excluded from snapshots are drawn
    // again in the next frame.
    for (MeshRenderer* box : {Scene::Find("Box")->GetComponent<MeshRenderer>()}) box->renderingLayers = 1;
    const auto tell = state.GetFunction("Tell");
    const Ref<Texture> picture = snapshot.GetGrabTex(tell, width, height);
    // The second call gets the same texture despite its other size, and its callback is dropped,
    // so the sum stays at 1.
    EXPECT_EQ(snapshot.GetGrabTex(tell, 1, 1), picture);
    RunFrame();
    EXPECT_EQ(Evaluate(state, "return told"), "1");
    // One box has lost its picture layer, so it is missing from this picture while the world still
    // contains it.
    EXPECT_GT(Sheet::Of(*picture).GreatestDifference(world), 0.5f);
    RunFrame();
    EXPECT_EQ(reader.picture->GreatestDifference(world), 0);
    // A blurred snapshot that ends in the same frame makes no difference.
    snapshot.SnapShot(&image);
    // The blurred snapshot begins one frame earlier than the sharp one, so that both are finished
    // in the same frame.
    RunFrame();
    snapshot.GetGrabTex(tell, width, height);
    RunFrame();
    EXPECT_GT(Sheet::Of(*picture).GreatestDifference(world), 0.5f);
    RunFrame();
    EXPECT_EQ(reader.picture->GreatestDifference(world), 0);

    // Destroying the component during a snapshot restores everything.
    snapshot.SnapShot(&image);
    snapshot.GetGrabTex(tell, width, height);
    // Both requests are still pending. The sum stays at 2, one for each finished grab; a call
    // without a picture would have made it 102.
    DestroyNow(&snapshot);
    RunFrame();
    RunFrame();
    EXPECT_EQ(Evaluate(state, "return told"), "2");
    EXPECT_EQ(RenderTexturePool::CountLent(), 0);
    EXPECT_EQ(reader.picture->GreatestDifference(world), 0);
}

}    // namespace
}    // namespace client

/*
 * Checks particle effects that follow a clock, first the modules as plain functions of the part of
 * a life that has passed, then whole objects through their pixels, transforms and property blocks.
 * A test gets its particle from `AddParticle`, which clones a template read from JSON, and then
 * moves the engine by frames with `Play` or calls `UpdateParticle` with steps of its own. `Play`
 * updates before it draws, so `At` reads the picture of the time just reached. The clock step, the
 * visibility records and the property blocks outlive a test, so the fixture resets them in its
 * destructor.
 */
#include <cmath>

#include "assets/pools/materials/MaterialPropertyBlocks.h"
#include "core/host/SystemInfos.h"
#include "engine/content/TreeReader.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Json.h"
#include "render/PictureFixture.h"
#include "render/optimize/DescribeOptimize.h"
#include "render/optimize/RendererVisibles.h"
#include "render/optimize/particles/GPUParticle.h"
#include "render/optimize/particles/MeshParticleRenderer.h"
#include "render/optimize/particles/TimelineEffectPlayer.h"

namespace client {
namespace {

using namespace particleModules;
using enum ParticlePlayState;

// Compares by distance, so rounding in curves and rotations is tolerated. A NaN in any part fails
// the match, because a comparison with NaN is false.
MATCHER_P(Is, expected, "") { return glm::length(arg - expected) < 1e-4f; }

TEST(ParticleModules, GiveAValueForEachPartOfALife) {
    // Each quarter of the life walks one side of the square, clockwise from the upper left corner.
    // The part 0.875 is therefore half of the last side, between (-1, -1) and (-1, 1).
    const Move square{.enable = true, .type = Move::MoveType::Square, .moveSquareDistance = {2, 1}};
    for (const auto& [part, place] :
         {std::pair(0.0f, Vector3(-1, 1, 0)), std::pair(0.25f, Vector3(1, 1, 0)), std::pair(0.5f, Vector3(1, -1, 0)),
          std::pair(0.75f, Vector3(-1, -1, 0)), std::pair(0.875f, Vector3(-1, 0, 0))})
        EXPECT_THAT(square.GetTrsMove(part), Is(place)) << part;
    // The direction is the axis that the square stands across: `Y` lays it into x and z, `X` into
    // y and z, and the coordinate of that axis stays 0.
    Move turned = square;
    turned.squareMoveDir = Move::SquareMoveDir::Y;
    EXPECT_THAT(turned.GetTrsMove(0), Is(Vector3(1, 0, -1)));
    turned.squareMoveDir = Move::SquareMoveDir::X;
    EXPECT_THAT(turned.GetTrsMove(0), Is(Vector3(0, -1, 1)));
    // The exponent bends the time of its own axis only: x is 4 * 0.5 = 2, while y is 4 * 0.5² = 1.
    const Move straight{
        .enable = true, .type = Move::MoveType::TargetDistance, .moveDistance = {4, 4, 0}, .moveAxesPow = {1, 2, 1}};
    EXPECT_THAT(straight.GetTrsMove(0.5f), Is(Vector3(2, 1, 0)));

    // The result holds the offset of the cell in x and y and the tiles in z and w. Cells are
    // counted from the top row while v grows upwards, so cell 0 of two rows has the offset 0.5 in
    // y.
    UVAnimation sheet{.tiles = {4, 2}, .lifeCurve = Curve::Line(0, 0, 1, 1), .count = 8, .enable = true};
    EXPECT_THAT(sheet.GetSheet(0), Is(Vector4(0, 0.5f, 4, 2)));
    // The curve is spread over `count - 1` steps: 0.999 * 7 = 6.993 is cut to cell 6, which is
    // column 2 of the lower row. Only a curve value of 1 reaches cell 7, at 0.75, as the next case
    // shows.
    EXPECT_THAT(sheet.GetSheet(0.999f), Is(Vector4(0.5f, 0, 4, 2)));
    sheet.lifeCurve = Curve::Line(0, 1, 1, 1);
    EXPECT_THAT(sheet.GetSheet(0.3f), Is(Vector4(0.75f, 0, 4, 2)));
    // Content may leave the tiles at zero. The offsets must not become a division by zero, and the
    // tiles that are returned must stay positive.
    sheet.tiles = {0, 0};
    const Vector4 cell = sheet.GetSheet(0.3f);
    EXPECT_TRUE(std::isfinite(cell.x) && std::isfinite(cell.y) && cell.z > 0 && cell.w > 0);

    EXPECT_EQ(Scale{}.GetTrsScale(0.5f), Vector3(1));
    // The curve is added to the offset of its axis: y is 2 + 1 at half of the life. With its curve
    // switched off, x keeps its offset of 1.
    const Scale growing{
        .enable = true, .scaleAxesOffset = {1, 2, 3}, .enableFollowCurveX = false, .curveY = Curve::Line(0, 0, 1, 2)};
    EXPECT_THAT(growing.GetTrsScale(0.5f), Is(Vector3(1, 3, 3)));
    EXPECT_EQ(ColorGradient{}.GetColor(0.5f), white);
}

/// A quad in front of the camera, 4 units high and wide, in a picture of 10 units.
class MeshParticleTest : public PictureFixture {
protected:
    MeshParticleTest() {
        DescribeOptimize();
        camera.isOrthographic = true;
        // This is half the height of the view, which is why `At` takes `height / 10` pixels for a
        // unit.
        camera.orthographicSize = 5;
        SystemInfos::SetIsAssetBundle(true);
    }
    ~MeshParticleTest() override {
        SystemInfos::SetIsAssetBundle(false);
        MaterialPropertyBlocks::OnGameStop();
        RendererVisibles::OnGameStop();
        Clock::SetStep(0);
    }

    /// Reads the fields as a template would have them.
    MeshParticleRenderer& AddParticle(const std::string& fields) {
        // `fields` is put behind a comma, so it needs at least one member and must not end with a
        // comma itself. Coming last, it may also name `isLocal` again.
        const Ref<SceneObject> pattern = ReadTemplate(
            ParseJson(
                R"({"name": "Particle", "position": [0, 0, 10], "components": [{"type": "MeshFilter"}, {"type": "MeshRenderer"},
                      {"type": "MeshParticleRenderer", "startLocalPos": [0, 0, 10], "startLocalScale": [4, 4, 4], "isLocal": true, )" +
                fields + "}]}"),
            NoReferences());
        // The JSON names neither a mesh nor a material, so they are set on the template before it
        // is cloned.
        pattern->GetComponent<MeshFilter>()->mesh = Mesh::Quad();
        pattern->GetComponent<MeshRenderer>()->SetMaterial(material);
        return *Clone(*pattern, nullptr).GetComponent<MeshParticleRenderer>();
    }
    void Play(float seconds) {
        Clock::SetStep(seconds);
        Clock::BeginFrame();
        FrameCalls::RunFrame();
        FrameCalls::RunLateFrame();
        Graphics::Render();
    }
    // Both axes are scaled by the height, so a unit is equally long in x and y whatever the shape
    // of the picture. The origin is the centre.
    Color32 At(float x, float y) {
        return PixelAt(width / 2 + static_cast<int>(x * height / 10), height / 2 + static_cast<int>(y * height / 10));
    }

    const Color32 nothing = blue;
    Ref<Material> material = Material::Create(SampleShader("MeshParticle"));
};

// In `enableParticleFunc` each module has a bit: 1 for colour, 2 for moving, 4 for turning, 8 for
// scaling, 16 for the cell and 32 for the mask. All cases contain 16, because without a chosen
// cell the quad would show red and green together.
TEST_F(MeshParticleTest, AllModulesReachThePicture) {
    // Two cells side by side, red and green.
    const Ref<Texture> cells = Texture::Create(2, 1);
    // With point filtering a cell has one pure colour up to its edge, so the expected colours can
    // be compared exactly.
    cells->SetPixels(std::array{Color32(255, 0, 0), Color32(0, 255, 0)});
    cells->filter = TextureFilter::Point;
    // The right half hides everything.
    const Ref<Texture> mask = Texture::Create(2, 1);
    mask->SetPixels(std::array{Color32(255, 255, 255), Color32(0, 0, 0)});
    mask->filter = TextureFilter::Point;
    material->properties.SetTexture("_MainTex", cells);

    // Each case is a life of ten seconds, with the expected colours at three points, at its start and in its middle.
    struct Case {
        const char* name;
        const char* fields;
        std::array<Color32, 3> start, middle;    // in the centre, 3 units to the right, 3 units up
    };
    const Color32 r(255, 0, 0), g(0, 255, 0), n = nothing;
    // The quad reaches 2 units from its centre. In "move" it has gone 6 * 0.5 = 3 units to the
    // right by the middle and covers 1 to 5, so the centre is empty. In "size" the curve grows
    // from 1 to 2, which makes it 8 units wide and lets it reach both outer points. In "turn" it
    // is 8 units wide and 2 high, and after 180 * 0.5 = 90 degrees it covers the upper point
    // instead of the right one.
    const Case cases[] = {
        {"move",
         R"("enableParticleFunc": 18, "intValueArray": [{"id": 101, "value": 0}],
            "vector4ValueArray": [{"id": 103, "value": [6, 0, 0, 0]}])",
         {r, n, n},
         {n, r, n}},
        {"size",
         R"("enableParticleFunc": 24, "animCurveValueArray": [{"id": 306, "value": [[0, 1, 2, 2], [1, 3, 2, 2]]}])",
         {r, n, n},
         {r, r, r}},
        {"turn",
         R"("enableParticleFunc": 28, "intValueArray": [{"id": 301, "value": 1}, {"id": 305, "value": 0}],
            "vector4ValueArray": [{"id": 203, "value": [0, 0, 180, 0]}, {"id": 310, "value": [2, 0.5, 1, 0]}])",
         {r, r, n},
         {r, n, r}},
        {"colour",
         R"("enableParticleFunc": 17,
            "gradientValueArray": [{"id": 1, "value": {"colors": [[0, "#ffffff"], [0.5, "#000000"]]}}])",
         {r, n, n},
         {Color32(0, 0, 0), n, n}},
        {"cell",
         R"("enableParticleFunc": 16, "intValueArray": [{"id": 401, "value": 3}],
            "animCurveValueArray": [{"id": 404, "value": [[0, 0, 1, 1], [1, 1, 1, 1]]}])",
         {r, n, n},
         {g, n, n}},
        {"mask",
         R"("enableParticleFunc": 48, "animCurveValueArray": [{"id": 501, "value": [[0, 0.25, 1, 1], [1, 1.25, 1, 1]]}])",
         {n, n, n},
         {r, n, n}},
        {"billboard",
         R"("enableParticleFunc": 28, "enableBillBoard": true, "startLocalEuler": [0, 90, 0],
            "intValueArray": [{"id": 305, "value": 0}],
            "vector4ValueArray": [{"id": 203, "value": [0, -180, 180, 0]}, {"id": 310, "value": [2, 0.5, 2, 0]}])",
         {n, n, n},
         {r, n, r}}};
    // The centre is read at 0.3 units, where u is 0.5 + 0.3 / 4 = 0.575. In "mask" the offset 0.25
    // gives 0.825, the black half; later 0.75 gives 1.325, which wraps to 0.325, the white half.
    // In "billboard" the start angle of 90 degrees shows the quad edge-on, so nothing is seen; by
    // the middle, y is back at 90 - 90 = 0 and z has turned by 90, so the wide quad stands
    // upright.
    for (const Case& one : cases) {
        // The cases share one material, so the mask has to be taken away again for those that do
        // not test it.
        material->properties.SetTexture("_MaskTex", std::string_view(one.name) == "mask" ? mask : nullptr);
        MeshParticleRenderer& particle = AddParticle(
            R"("duration": 10, "vertor3IntValueArray": [{"id": 403, "value": [2, 1, 0]}], )" + std::string(one.fields));
        // The step is tiny but not zero, so the frame is drawn at a progress of 0.0001, where
        // colours still round to those of the start.
        Play(0.001f);
        const auto seen = [&] { return std::array{At(0.3f, 0.3f), At(3, 0.3f), At(0.3f, 3)}; };
        EXPECT_EQ(seen(), one.start) << one.name;
        // The progress is now 0.5001. In "cell", with a count of 3, that gives 0.5001 * 2 = 1.0002
        // and thus cell 1, the green one.
        Play(5);
        EXPECT_EQ(seen(), one.middle) << one.name;
        // A particle that stayed would be drawn into the pictures of the next case.
        DestroyNow(&particle.owner);
    }
}

TEST_F(MeshParticleTest, ItWaitsPlaysAndEndsByItsClock) {
    MeshParticleRenderer& particle = AddParticle(R"("duration": 20, "startTime": 25, "startDelay": 0.5)");
    const auto isHidden = [&] { return particle.GetMeshRenderer()->isForcedOff; };
    // The start time wraps at the duration: 25 - 20 = 5.
    EXPECT_FLOAT_EQ(particle.passTime, 5);
    EXPECT_EQ(particle.GetPlayState(), Waiting);
    // Pausing twice must not overwrite the remembered state with the paused one, or resuming would
    // not lead back to `Waiting`.
    particle.PauseParticle();
    particle.PauseParticle();
    particle.ResumeParticle();
    particle.ResumeParticle();
    EXPECT_EQ(particle.GetPlayState(), Waiting);
    particle.UpdateParticle(0.4f);
    EXPECT_TRUE(isHidden());
    // The wait is over after 0.4 + 0.2 = 0.6 seconds. The 0.1 beyond the delay is dropped, as
    // `passTime` is still 5 further down.
    particle.UpdateParticle(0.2f);
    EXPECT_EQ(particle.GetPlayState(), Playing);
    EXPECT_FALSE(isHidden());
    particle.PauseParticle();
    particle.UpdateParticle(3);
    // A paused particle stays in the picture and only its time stands still, unlike one that waits
    // or has stopped.
    EXPECT_FALSE(isHidden());
    EXPECT_FLOAT_EQ(particle.passTime, 5);
    particle.ResumeParticle();

    // On a screen with 60 Hz, some frames are a little shorter.
    particle.UpdateParticle(0.0165f);
    EXPECT_FLOAT_EQ(particle.passTime, 5.0165f);
    particle.passTime = 5;

    // Slower means fewer updates with longer steps.
    particle.simulationSpeed = 0.1f;
    // Nine frames add up to 0.15 seconds and must not move the clock yet. With 0.02 more the whole
    // 0.17 is added at once, so time that is held back is not lost.
    for (int i = 0; i < 9; ++i) particle.UpdateParticle(1 / 60.0f);
    EXPECT_FLOAT_EQ(particle.passTime, 5);
    particle.UpdateParticle(0.02f);
    EXPECT_FLOAT_EQ(particle.passTime, 5 + 9 / 60.0f + 0.02f);
    // Speeds that would stop or reverse the updates are raised to a smallest value. NaN needs care
    // here, because a test such as `speed < limit` is false for it.
    for (const float speed : {0.0f, -1.0f, std::nanf("")}) {
        particle.simulationSpeed = speed;
        particle.UpdateParticle(0);
        EXPECT_FLOAT_EQ(particle.simulationSpeed, 1 / 60.0f);
    }

    // A step far beyond the end leaves the time at the duration, not past it.
    particle.UpdateParticle(3600);
    EXPECT_EQ(particle.GetPlayState(), Stop);
    EXPECT_EQ(particle.passTime, 20);
    EXPECT_TRUE(isHidden());
    particle.isLoop = true;
    // Playing again goes back to the start time of 5 and waits for the delay of 0.5 once more.
    // Then 5 + 3610 = 3615 seconds are 180 whole loops of 20 and a rest of 15.
    particle.PlayParticle();
    particle.UpdateParticle(0.5f);
    particle.UpdateParticle(3610);
    EXPECT_EQ(particle.GetPlayState(), Playing);
    EXPECT_NEAR(particle.passTime, 15, 0.01f);
    particle.StopParticle();
    EXPECT_TRUE(isHidden());

    // A duration of zero or less must not reach a division or a remainder, because a NaN progress
    // would spread into the transform.
    for (const float duration : {0.0f, -3.0f})
        for (const bool isLoop : {false, true}) {
            particle.duration = duration;
            particle.isLoop = isLoop;
            particle.startDelay = 0;
            particle.PlayParticle();
            particle.UpdateParticle(1);
            EXPECT_TRUE(std::isfinite(particle.Progress()));
            EXPECT_TRUE(std::isfinite(particle.GetTransform().GetPosition().x));
        }
}

// With a start time of 5 in a life of 10, each play begins at half of its changes: 3 units in x,
// 30 degrees around z and twice the width. As `isLocal` is false, these build on the transform of
// the object.
TEST_F(MeshParticleTest, AParticleStartsWhereItsObjectIsEachTimeItPlays) {
    MeshParticleRenderer& particle = AddParticle(R"("isLocal": false, "duration": 10, "startTime": 5, "enableParticleFunc": 14,
        "intValueArray": [{"id": 101, "value": 0}, {"id": 305, "value": 0}],
        "vector4ValueArray": [{"id": 103, "value": [6, 0, 0, 0]}, {"id": 203, "value": [0, 0, 60, 0]},
                              {"id": 310, "value": [2, 1, 1, 0]}])");
    SceneObject& parent = SceneObject::Create("Parent");
    parent.GetTransform().SetPosition({1, 2, 3});
    parent.GetTransform().SetLocalScale({2, 2, 2});
    particle.owner.SetParent(&parent, false);
    Transform& transform = particle.GetTransform();
    const auto expectReplays = [&](Vector3 position, Vector3 euler, Vector3 scale) {
        // If a replay took the place that the last one had moved to as its start, x would run 3,
        // 6, 9 instead of staying at 3.
        for (int i = 0; i < 3; ++i) {
            particle.owner.SetActive(false);
            particle.owner.SetActive(true);
            EXPECT_THAT(transform.GetLocalPosition(), Is(position));
            EXPECT_THAT(transform.GetLocalEuler(), Is(euler));
            EXPECT_THAT(transform.GetLocalScale(), Is(scale));
        }
    };
    expectReplays({3, 0, 10}, {0, 0, 30}, {2, 1, 1});
    // A value set from outside becomes the new start, while the ones that were left alone keep
    // theirs: the angle stays at 30 and does not become 60.
    transform.SetLocalPosition({0, 5, 0});
    expectReplays({3, 5, 0}, {0, 0, 30}, {2, 1, 1});
    // The new start values are combined with the same changes: 10 + 30 = 40 degrees, and 3 * 2 = 6
    // in width.
    transform.SetLocalEuler({0, 0, 10});
    transform.SetLocalScale({3, 3, 3});
    expectReplays({3, 5, 0}, {0, 0, 40}, {6, 3, 3});
}

TEST_F(MeshParticleTest, ABillboardIsScaledByItsParentsUnlessItIsLocal) {
    SceneObject& parent = SceneObject::Create("Parent");
    for (const bool isLocal : {false, true}) {
        MeshParticleRenderer& particle = AddParticle(R"("enableBillBoard": true, "duration": 10)");
        particle.isLocal = isLocal;
        particle.owner.SetParent(&parent, false);
        Play(0.1f);    // until it has been drawn, it counts as invisible
        // The second 3 repeats a size without a change, and each size is also read after a replay.
        // In both cases the scale must not be multiplied again: it stays at 4 * 3 = 12, or at 4 if
        // local.
        for (const float size : {2.0f, 3.0f, 3.0f}) {
            parent.GetTransform().SetLocalScale(Vector3(size));
            for (int replay = 0; replay < 2; ++replay) {
                Play(0.1f);
                const PropertyBlock& block = *particle.GetMeshRenderer()->GetPropertyBlock();
                EXPECT_THAT(Vector3(block.GetVector(GPUParticleShaderID::billboardScaleID)), Is(Vector3(isLocal ? 4 : 4 * size)));
                particle.owner.SetActive(false);
                particle.owner.SetActive(true);
            }
        }
    }
}

TEST_F(MeshParticleTest, ABillboardBelowAMirroredObjectKeepsItsSizeWhileItTurns) {
    SceneObject& figure = SceneObject::Create("Figure");
    SceneObject& hand = SceneObject::Create("Hand", &figure);
    MeshParticleRenderer& particle = AddParticle(R"("enableBillBoard": true, "duration": 10)");
    particle.isLocal = false;
    particle.owner.SetParent(&hand, false);
    // Half of 4 units leaves a quad that reaches 1 unit from its centre, so 0.8 lies inside and
    // 1.2 outside. The negative x mirrors the figure but must not turn the size negative.
    figure.GetTransform().SetLocalScale({-0.5f, 0.5f, 0.5f});
    Play(0.1f);
    for (const float angle : {0.0f, 45.0f, 90.0f}) {
        EXPECT_EQ(At(0.8f, 0.8f), white) << angle;
        EXPECT_EQ(At(1.2f, 0), nothing) << angle << ": it had another scale at its start";
        hand.GetTransform().SetLocalEuler({0, 0, angle});
        Play(0.1f);
        Play(0.1f);
    }
}

TEST_F(MeshParticleTest, PropertiesAreWrittenOnlyWhenSeenAndChanged) {
    MeshParticleRenderer& particle = AddParticle(R"("duration": 10, "enableParticleFunc": 1,
        "gradientValueArray": [{"id": 1, "value": {"colors": [[0, "#ff0000"], [0.5, "#ff0000"], [1, "#000000"]]}}])");
    const auto version = [&] {
        const PropertyBlock* block = particle.GetMeshRenderer()->GetPropertyBlock();
        return block ? block->GetVersion() : 0;
    };
    const auto color = [&] { return particle.GetMeshRenderer()->GetPropertyBlock()->GetColor(GPUParticleShaderID::vertColorID); };
    // The first frame only makes the particle count as visible, so the properties are certain to
    // be there after the second.
    Play(1);
    Play(1);
    const auto first = version();
    EXPECT_NE(first, 0u);
    EXPECT_EQ(color(), red);
    // At 3 of 10 seconds the gradient is still between its two red keys, so there is nothing new
    // to write.
    Play(1);
    EXPECT_EQ(version(), first);
    // At 7 seconds the colour is 0.2 / 0.5 = 40 percent of the way from red to black, which leaves
    // a red of 0.6.
    Play(4);
    EXPECT_NE(version(), first);
    EXPECT_LT(color().r, 0.7f);

    // Off screen it only updates its clock.
    camera.GetTransform().SetPosition({100, 0, 0});
    // Being seen is known only from drawing, so a few frames pass before the particle counts as
    // invisible.
    for (int i = 0; i < 3; ++i) Play(0.1f);
    const auto last = version();
    const float passed = particle.passTime;
    // The time goes from 7.3 to 8.3, where the gradient fades, so an update of the properties
    // would have to change the version.
    Play(1);
    EXPECT_EQ(version(), last);
    EXPECT_FLOAT_EQ(particle.passTime, passed + 1);
    particle.forceInvisiblesUpdate = true;
    Play(1);
    Play(0.1f);
    EXPECT_NE(version(), last);
}

// There is nothing to compare here: the test passes if no step fails on the missing renderer,
// neither one that never existed nor one destroyed during the life of the particle.
TEST_F(MeshParticleTest, AParticleWithoutARendererDoesNothing) {
    SceneObject& object = SceneObject::Create("Empty");
    MeshParticleRenderer& particle = *object.AddComponent<MeshParticleRenderer>();
    particle.enableBillBoard = true;
    for (int i = 0; i < 3; ++i) Play(0.1f);
    particle.StopParticle();
    particle.PlayParticle();
    DestroyNow(&object);

    MeshParticleRenderer& other = AddParticle("\"duration\": 10");
    DestroyNow(other.GetMeshRenderer());
    for (int i = 0; i < 3; ++i) Play(0.1f);
    DestroyNow(&other.owner);
}

// Covers types that are still read from content, with their fields, but need no renderer beside
// them.
TEST_F(MeshParticleTest, OlderContentMayHaveParticlesWithoutARenderer) {
    const Ref<SceneObject> pattern = ReadTemplate(ParseJson(R"({"name": "Old", "components": [
        {"type": "GPUParticle", "duration": 10, "startDelay": 3, "moveParticles": {"enable": true, "curveX": [[0, 0, 1, 1], [1, 1, 1, 1]]}},
        {"type": "TimelineEffectPlayer", "time": 2.5}]})"),
                                                  NoReferences());
    SceneObject& object = Clone(*pattern, nullptr);
    EXPECT_EQ(object.GetComponent<TimelineEffectPlayer>()->time, 2.5f);
    GPUParticle& particle = *object.GetComponent<GPUParticle>();
    EXPECT_EQ(particle.moveParticles.curveX.At(0.5f), 0.5f);
    particle.PlayParticle();
    particle.UpdateTime(5);
    // The start delay of 3 is not taken off: 5 of 10 seconds give 0.5, not 0.2.
    EXPECT_FLOAT_EQ(particle.GetProgress(), 0.5f);
    particle.PauseParticle();
    particle.UpdateTime(5);
    EXPECT_FLOAT_EQ(particle.GetProgress(), 0.5f);
    particle.StopParticle();
    EXPECT_EQ(particle.GetProgress(), 0);
}

}    // namespace
}    // namespace client

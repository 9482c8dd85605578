/*
 * Runs UI helpers on a live canvas: nodes that are reset for another use, names that follow a
 * target, templates copied in on activation, and a sprite drawn as a mesh. The follow tests move a
 * target or the camera, run a frame and compare places afterwards, so the order of updates within
 * a frame is part of what they check. The fixture describes the UI classes before each test and
 * stops the node lists after it. The drawing test uses a derived fixture with a shader of its own,
 * because it reads back rendered pixels.
 */
#include "actors/camera/CameraShake.h"
#include "actors/camera/LookTarget.h"
#include "engine/graphics/components/Camera.h"
#include "engine/object/Json.h"
#include "engine/ui/UIFixture.h"
#include "engine/ui/graphics/Text.h"
#include "ui/DescribeUIFramework.h"
#include "ui/widgets/MeshSprite.h"
#include "ui/widgets/NodeTemplateList.h"
#include "ui/widgets/UIAttachName.h"
#include "ui/widgets/UIFollowTarget.h"
#include "ui/widgets/UITemplateLoader.h"

namespace client {
namespace {

class WidgetTest : public UIFixture {
protected:
    explicit WidgetTest(bool isSilent = true) : UIFixture(isSilent) { DescribeUIFramework(); }
    ~WidgetTest() override { NodeTemplateList::OnGameStop(); }

    /// The look of a tree: for each object, the values that a reset restores.
    static std::string Look(SceneObject& root) {
        std::string look;
        root.ForEachObject(true, [&](SceneObject& object) {
            const RectTransform& rect = RectOf(object);
            // Of the rotation only the quaternion's z is written, which is enough for a turn about
            // the z axis: 1 radian gives sin(0.5), about 0.479, and no turn gives 0.
            look += Format("{0} {1} {2} {3} {4}", object.IsActiveSelf(), rect.GetAnchoredPosition().x,
                           rect.GetAnchoredPosition().y, rect.GetLocalScale().x, rect.GetLocalRotation().z);
            if (auto* text = object.GetComponent<Text>()) look += text->GetText() + std::to_string(text->GetFontSize());
            look += "\n";
            return true;
        });
        return look;
    }
};

TEST_F(WidgetTest, AUsedAndResetNodeLooksLikeAFreshOne) {
    SceneObject& pattern = Add("pattern", {10, 20, 200, 50});
    SceneObject& label = Add("label", pattern, {5, 5, 100, 30});
    label.AddComponent<Text>()->SetText("Nothing yet");
    Add("mark", pattern, {150, 5, 30, 30}).SetActive(false);
    SceneObject& node = Clone(pattern, &canvas->owner);
    const std::string fresh = Look(node);

    // Touches each kind of value that Look writes, spread over the root and both children, so a
    // reset that forgets one of them leaves a difference in the text.
    const auto use = [&] {
        node.SetActive(false);
        node.Find("mark")->SetActive(true);
        node.Find("mark")->GetTransform().SetLocalScale({2, 2, 2});
        Text& text = *node.Find("label")->GetComponent<Text>();
        text.SetText("Bread");
        text.SetFontSize(40);
        RectOf(text.owner).SetAnchoredPosition({1, 1});
        text.GetTransform().SetLocalRotation(glm::angleAxis(1.0f, Vector3(0, 0, 1)));
    };
    use();
    EXPECT_NE(Look(node), fresh);
    NodeTemplateList::ResetNode(node, pattern);
    EXPECT_EQ(Look(node), fresh);

    use();
    // Now the node lacks "mark" and the pattern lacks "label", so the reset meets a part without a
    // counterpart in both directions.
    DestroyNow(node.Find("mark"));
    DestroyNow(&label);
    NodeTemplateList::ResetNode(node, pattern);
    EXPECT_TRUE(node.IsActiveSelf()) << "parts that are missing on either side are skipped";
}

TEST_F(WidgetTest, ANameStaysOverAHeadHoweverTheCameraTurns) {
    Camera& camera = *SceneObject::Create("Eye").AddComponent<Camera>();
    camera.owner.tag = "MainCamera";
    Transform& head = SceneObject::Create("Head").GetTransform();
    head.SetPosition({1, 2, 10});
    SceneObject& name = Add("Name", {0, 0, 100, 20});
    auto& follow = *name.AddComponent<UIFollowTarget>();
    follow.target = &head;
    follow.canvas = canvas;
    // Drops the depth and compares the element's world position directly with screen coordinates,
    // which relies on the canvas using pixels as its units.
    const auto distance = [&] {
        return glm::distance(Vector2(name.GetTransform().GetPosition()), Vector2(camera.WorldToScreen(head.GetPosition())));
    };
    RunFrame();
    EXPECT_LT(distance(), 0.01f);
    camera.GetTransform().SetEuler({5, 20, 0});
    RunFrame();
    EXPECT_LT(distance(), 0.01f);

    // `StopType` stops all elements of some kinds.
    ReadFields(&follow, TypeOf<UIFollowTarget>(), ParseJson(R"({"kind": 6})"), NoReferences());
    // Taken as bit masks, the kind 6 (110) shares a bit with 3 (011), so the name stands still
    // while the camera turns back. It shares none with 1 (001), so the name catches up in the next
    // frame.
    UIFollowTarget::StopType = 3;
    camera.GetTransform().SetEuler({0, 0, 0});
    RunFrame();
    EXPECT_GT(distance(), 1);
    UIFollowTarget::StopType = 1;
    RunFrame();
    EXPECT_LT(distance(), 0.01f);
    UIFollowTarget::OnGameStop();
    // Neither NaN nor infinity has a place on the screen, and a target at the camera's own
    // position has no depth to divide by. The element's position must stay finite in all three
    // cases.
    for (const Vector3& wild : {Vector3(NAN), Vector3(INFINITY, 0, 0), camera.GetTransform().GetPosition()}) {
        head.SetPosition(wild);
        RunFrame();
        EXPECT_TRUE(std::isfinite(name.GetTransform().GetPosition().x));
    }
    // No expectation follows: the test passes if the frames after the target's end run without a
    // crash.
    Destroy(&head.owner);
    RunFrame();
    RunFrame();
}

// The head stands still while the camera turns after the walker, who moves one unit per frame at a
// distance of 10. A name placed before the camera has turned would lag one frame behind, by far
// more than the 0.01 allowed.
TEST_F(WidgetTest, ANameFollowsTheCameraOfTheSameFrame) {
    LookTarget::Describe();
    CameraShake::Describe();
    SceneObject& name = Add("Name", {0, 0, 100, 20});
    Transform &head = SceneObject::Create("Head").GetTransform(), &walker = SceneObject::Create("Walker").GetTransform();
    head.SetPosition({1, 2, 10});
    walker.SetPosition({0, 0, 10});
    auto& follow = *name.AddComponent<UIFollowTarget>();
    follow.target = &head;
    follow.canvas = canvas;
    // The camera is created after the element that follows, and looks at a walker.
    SceneObject& eye = SceneObject::Create("Eye");
    eye.tag = "MainCamera";
    const Camera& camera = *eye.AddComponent<Camera>();
    eye.AddComponent<LookTarget>()->target = &walker;
    auto& shake = *eye.AddComponent<CameraShake>();
    shake.distance = 1;
    shake.speed = 5;
    for (int frame = 0; frame < 6; ++frame) {
        // Frames 0 to 2 check the turning alone; 3 to 5 add the shake on top of it.
        if (frame == 3) shake.Shake();
        walker.Translate({1, 0, 0});
        RunFrame();
        const Vector2 place(name.GetTransform().GetPosition());
        EXPECT_LT(glm::distance(place, Vector2(camera.WorldToScreen(head.GetPosition()))), 0.01f) << "in frame " << frame;
    }
    // A shake that had already ended would leave the last frames checking nothing new.
    EXPECT_TRUE(shake.IsShaking());
}

TEST_F(WidgetTest, ATemplateIsCopiedWhenItsPlaceIsFirstSeen) {
    SceneObject& place = SceneObject::Create("place", &canvas->owner);
    place.SetActive(false);
    auto& loader = *place.AddComponent<UITemplateLoaderSync>();
    loader.source = SceneObject::CreateTemplate("panel");
    std::string calls;
    // The loader keeps one callback: the second Wait replaces this one, so its text must not turn
    // up in `calls`.
    loader.Wait([&](SceneObject*) { calls += "forgotten"; });
    loader.Wait([&](SceneObject* panel) { calls += panel->name; });
    EXPECT_EQ(calls, "");
    place.SetActive(true);
    // The exchange empties `calls`, so the comparison at the end also shows that neither the
    // second activation nor the clone ran the callback again.
    EXPECT_EQ(std::exchange(calls, ""), "panel(Clone)");
    place.SetActive(false);
    place.SetActive(true);
    // A loader that copied on each activation would leave two children here, and two in the clone,
    // which already brings its panel along.
    EXPECT_EQ(place.GetChildren().size(), 1);
    EXPECT_EQ(Clone(place, &canvas->owner).GetChildren().size(), 1) << "it came with the place";
    // The panel exists by now, so the callback runs within Wait itself, without another activation
    // or frame.
    loader.Wait([&](SceneObject* panel) { calls += panel->name; });
    EXPECT_EQ(calls, "panel(Clone)");
}

TEST_F(WidgetTest, ANameFollowsItsTargetAndHidesWithIt) {
    SceneObject& person = SceneObject::Create("person");
    SceneObject& label = Add("name", {0, 0, 10, 10});
    auto& name = *label.AddComponent<UIAttachName>();
    name.target = &person.GetTransform();
    // Moves the person by (3, 2, 1), about 3.7 units, before it compares, so a label that merely
    // kept its last place fails against the tolerance of 0.001.
    const auto isOnPerson = [&] {
        person.GetTransform().SetPosition(person.GetTransform().GetPosition() + Vector3(3, 2, 1));
        RunFrame();
        return glm::distance(label.GetTransform().GetPosition(), person.GetTransform().GetPosition()) < 1e-3f;
    };
    EXPECT_TRUE(isOnPerson());
    person.SetActive(false);
    RunFrame();
    RunFrame();
    // Hiding shows as a scale of zero, and it must be undone once the person is active again.
    EXPECT_EQ(label.GetTransform().GetLocalScale(), Vector3(0));
    person.SetActive(true);
    EXPECT_TRUE(isOnPerson());
    EXPECT_EQ(label.GetTransform().GetLocalScale(), Vector3(1)) << "also without a parent to take it from";
    SceneObject& small = SceneObject::Create("small");
    small.GetTransform().SetLocalScale({0.5f, 0.5f, 0.5f});
    name.parent = &small.GetTransform();
    RunFrame();
    EXPECT_EQ(label.GetTransform().GetLocalScale(), Vector3(0.5f));
    // Without the parent a visible label would have the scale 1 again, so the zero at the end can
    // only come from hiding.
    name.parent = nullptr;
    person.SetActive(false);
    RunFrame();
    DestroyNow(&person);
    RunFrame();
    EXPECT_EQ(label.GetTransform().GetLocalScale(), Vector3(0)) << "it stays hidden without its target";
}

class DrawnWidgetTest : public WidgetTest {
protected:
    DrawnWidgetTest() : WidgetTest(false) {
        // `value()` makes an unreadable shader file fail here and not later as a wrong pixel.
        shaders.push_back(Shader::Create(ReadFile(Path(SOURCE_DIR) / "shaders/UISpriteMesh.shader").value()));
    }
};

TEST_F(DrawnWidgetTest, AMeshSpriteDrawsItsOutline) {
    const Ref<Texture> texture = Texture::Create(100, 100);
    texture->SetPixels(std::vector<Color32>(10000, {255, 0, 0}));
    const Ref<Sprite> sprite = Sprite::Create(texture);
    sprite->pixelsPerUnit = 1;
    sprite->outline = {{0, 0}, {0, 100}, {100, 0}};
    sprite->outlineTriangles = {0, 1, 2};
    auto& picture = *SceneObject::Create("picture").AddComponent<MeshSprite>();
    picture.SetSprite(sprite.Get());

    auto& camera = *SceneObject::Create("camera").AddComponent<Camera>();
    camera.GetTransform().SetPosition({0, 0, -5});
    camera.isOrthographic = true;
    camera.orthographicSize = 150;
    camera.background = {0, 0, 1, 1};
    RunFrame();
    Graphics::Render();
    const std::vector<Color32> pixels = Screen::ReadPixels();
    // Rows are 400 pixels wide, and the orthographic size 150 shows 300 units of height. On a
    // screen 300 pixels high a unit is a pixel, and a centred sprite spans x 150 to 250 and y 100
    // to 200. Pixel (180, 130) is then (30, 30) in the sprite; the sum 60 is below 100, inside the
    // triangle. Pixel (220, 170) is (70, 70) with the sum 140, outside it, where the background
    // shows.
    EXPECT_EQ(pixels[130 * 400 + 180], Color32(255, 0, 0)) << "below the slope";
    EXPECT_EQ(pixels[170 * 400 + 220], Color32(0, 0, 255)) << "above it";
    // Clearing the sprite leaves the renderer in place and takes away only its property block.
    picture.SetSprite(nullptr);
    EXPECT_FALSE(picture.owner.GetComponent<MeshRenderer>()->GetPropertyBlock());
}

}    // namespace
}    // namespace client

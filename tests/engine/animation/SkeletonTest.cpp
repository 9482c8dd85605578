#include "engine/animation/Skeleton.h"

#include <gtest/gtest.h>

#include "AnimationFixture.h"
#include "engine/object/Json.h"
#include "support/CapturedLog.h"

namespace engine {
namespace {

/// A figure of five bones with a coat, which has one vertex for each bone. The figure is rotated and scaled.
class SkeletonTest : public testing::Test, AnimationClasses {
protected:
    SkeletonTest() {
        figure.GetTransform().SetPosition({3, 1, -2});
        figure.GetTransform().SetEuler({10, 70, 0});
        figure.GetTransform().SetLocalScale(Vector3(0.5f));
        const char* const paths[] = {"hips", "hips/spine", "hips/spine/head", "hips/spine/arm", "hips/spine/arm/hand"};
        Ref<Mesh> mesh = MakeAsset<Mesh>();
        for (const std::string path : paths) {
            const std::size_t slash = path.rfind('/');
            SceneObject& parent = slash == path.npos ? figure : *figure.Find(path.substr(0, slash));
            SceneObject& bone = SceneObject::Create(path.substr(slash + 1), &parent);
            bone.GetTransform().SetLocalPosition({0, 1, 0.25f});
            bone.GetTransform().SetLocalEuler({0, 20, 5});
            coat.bones.push_back(&bone.GetTransform());
            mesh->positions.push_back(figure.GetTransform().InverseTransformPoint(bone.GetTransform().TransformPoint({1, 0, 0})));
            mesh->bindPoses.push_back(bone.GetTransform().GetWorldToLocal() * figure.GetTransform().GetLocalToWorld());
            mesh->boneWeights.push_back({{static_cast<std::uint16_t>(mesh->boneWeights.size())}, {1}});
        }
        coat.mesh = mesh;
        coat.rootBone = coat.bones.front();
        coat.localBounds = {{}, Vector3(1)};
        skeleton.Bind(figure, Avatar::Of(figure));
    }
    ~SkeletonTest() override { DestroyNow(&figure); }

    /// Sets another pose in each call.
    void Move() {
        ++moves;
        for (BonePose& bone : skeleton.pose) {
            bone.rotation = AngleAxis(25.0f * moves, Normalized(Vector3(1, moves, 2)));
            bone.position += Vector3(0.1f, 0, 0.2f);
        }
        skeleton.Apply(std::vector<std::uint8_t>(skeleton.pose.size(), Skeleton::All));
    }
    /// The positions of the coat's vertices in the world.
    std::vector<Vector3> Drawn() {
        const Ref<Mesh> baked = MakeAsset<Mesh>();
        coat.Bake(*baked);
        for (Vector3& position : baked->positions) position = coat.GetTransform().TransformPoint(position);
        return baked->positions;
    }
    /// The positions that `Drawn` should return: each vertex is next to its bone.
    std::vector<Vector3> Expected() const {
        std::vector<Vector3> places;
        std::vector<Matrix4> bones;
        for (std::size_t i = 0; i < skeleton.pose.size(); ++i) {
            const int parent = skeleton.GetAvatar()->GetBones()[i].parent;
            bones.push_back((parent < 0 ? figure.GetTransform().GetLocalToWorld() : bones[parent]) * skeleton.pose[i].ToMatrix());
            if (skeleton.GetAvatar()->GetBones()[i].name != "coat") places.push_back(TransformPoint(bones.back(), {1, 0, 0}));
        }
        return places;
    }
    static void ExpectSame(const std::vector<Vector3>& a, const std::vector<Vector3>& b) {
        ASSERT_EQ(a.size(), b.size());
        for (std::size_t i = 0; i < a.size(); ++i) EXPECT_LT(glm::distance(a[i], b[i]), 1e-4f) << i;
    }
    int CountObjects() {
        int count = 0;
        figure.ForEachObject(true, [&](SceneObject&) { return ++count; });
        return count;
    }

    SceneObject& figure = SceneObject::Create("figure");
    SkinnedMeshRenderer& coat = *SceneObject::Create("coat", &figure).AddComponent<SkinnedMeshRenderer>();
    Skeleton skeleton;
    int moves = 0;
};

TEST_F(SkeletonTest, ItsSkinMovesTheSameWithAndWithoutObjects) {
    Move();
    ExpectSame(Drawn(), Expected());
    const std::vector<Vector3> before = Drawn();
    const Bounds box = coat.GetBounds();

    // These objects are kept: the hand carries something, the head is asked for by name, and the coat has a component.
    SceneObject& sword = SceneObject::Create("sword", figure.Find("hips/spine/arm/hand"));
    const std::string kept[] = {"head"};
    skeleton.Optimize(kept);
    EXPECT_EQ(CountObjects(), 1 + 4);
    EXPECT_FALSE(figure.Find("hips"));
    ExpectSame(Drawn(), before);
    EXPECT_LT(glm::distance(coat.GetBounds().center, box.center), 1e-4f);
    Move();
    ExpectSame(Drawn(), Expected());
    ExpectSame({figure.Find("head")->GetTransform().TransformPoint({1, 0, 0})}, {Expected()[2]});
    ExpectSame({sword.GetTransform().TransformPoint({1, 0, 0})}, {Expected()[4]});

    skeleton.Restore();
    EXPECT_EQ(CountObjects(), 1 + 7);
    EXPECT_EQ(figure.Find("hips/spine/arm/hand/sword"), &sword);
    ExpectSame(Drawn(), Expected());
    Move();
    ExpectSame(Drawn(), Expected());
    EXPECT_EQ(coat.bones[3].Get(), &figure.Find("hips/spine/arm")->GetTransform());
}

TEST_F(SkeletonTest, ARiderHasBonesOfHisOwn) {
    SceneObject& mount = SceneObject::Create("mount");
    SceneObject& back = SceneObject::Create("back", &mount);
    Skeleton bonesOfMount;
    bonesOfMount.Bind(mount, Avatar::Of(mount));
    figure.SetParent(&back);
    skeleton.Optimize({});
    bonesOfMount.Optimize({});
    Move();
    ExpectSame(Drawn(), Expected());
    bonesOfMount.Restore();
    ExpectSame(Drawn(), Expected());
    figure.SetParent(nullptr);
    DestroyNow(&mount);
}

TEST_F(SkeletonTest, ApplyingAPoseWritesOnlyItsMovedParts) {
    Transform& head = figure.Find("hips/spine/head")->GetTransform();
    const int bone = skeleton.GetAvatar()->Find("hips/spine/head");
    head.SetLocalScale(Vector3(2));    // as a script could set it
    skeleton.pose[bone].rotation = AngleAxis(90, up);
    skeleton.pose[bone].position = {5, 5, 5};
    std::vector<std::uint8_t> moved(skeleton.pose.size());
    moved[bone] = Skeleton::Rotation;
    const Vector3 place = head.GetPosition();
    skeleton.Apply(moved);
    EXPECT_EQ(head.GetLocalScale(), Vector3(2));
    EXPECT_EQ(head.GetPosition(), place);
    EXPECT_NEAR(Angle(head.GetLocalRotation(), AngleAxis(90, up)), 0, 0.1f);

    // The same when the head has no object.
    skeleton.Optimize({});
    skeleton.Apply(skeleton.GetAvatar()->GetRest(), moved);
    skeleton.Restore();
    EXPECT_EQ(figure.Find("hips/spine/head")->GetTransform().GetLocalScale(), Vector3(2));
}

TEST_F(SkeletonTest, ObjectsAddedToBonesFollowTheNextPose) {
    Move();
    SceneObject* hand = figure.Find("hips/spine/arm/hand");
    SceneObject& sword = SceneObject::Create("sword", hand);
    sword.GetTransform().GetPosition();
    Move();
    EXPECT_LT(glm::distance(sword.GetTransform().GetPosition(), hand->GetTransform().GetPosition()), 1e-4f);
    ExpectSame(Drawn(), Expected());
    sword.SetParent(figure.Find("hips"), false);
    SceneObject& table = SceneObject::Create("table", &figure);
    hand->SetParent(&table, false);
    Move();
    EXPECT_LT(glm::distance(sword.GetTransform().GetPosition(), figure.Find("hips")->GetTransform().GetPosition()), 1e-4f);
    EXPECT_LT(glm::distance(hand->GetTransform().GetPosition(),
                            table.GetTransform().TransformPoint(hand->GetTransform().GetLocalPosition())),
              1e-4f);
}

TEST_F(SkeletonTest, BonesMayBeDestroyedAtAnyTime) {
    const std::string kept[] = {"arm"};
    DestroyNow(figure.Find("hips/spine/head"));
    Move();
    skeleton.Optimize(kept);
    Move();
    DestroyNow(figure.Find("arm"));
    Move();
    Drawn();
    skeleton.Restore();
    Move();
    Drawn();
    EXPECT_TRUE(figure.Find("hips/spine/arm/hand"));
    DestroyNow(figure.Find("hips"));
    Move();
    skeleton.Optimize(kept);
    skeleton.Restore();
    Move();
    skeleton.Optimize(kept);
    const Ref<SkinnedMeshRenderer> outside = &coat;
    coat.owner.SetParent(nullptr);
    DestroyNow(&figure);
    Move();
    skeleton.Restore();
    Drawn();
    outside->GetBounds();
    DestroyNow(&coat.owner);
}

/// Runs an action of the test when it is enabled.
class Alarm final : public Component {
public:
    static void Describe() { Description<Alarm>("Alarm").Base<Component>(); }
    void OnEnabled() override { action(); }
    static inline std::function<void()> action;
};

TEST_F(SkeletonTest, AComponentEnabledWithItsBoneMayReadOrReleaseTheSkeleton) {
    Alarm::Describe();
    const std::function<void()> deeds[] = {[&] { ExpectSame(Drawn(), Expected()); }, [&] { skeleton.Restore(); },
                                           [&] { skeleton.Release(); }};
    for (const auto& deed : deeds) {
        Alarm::action = [] {};
        SceneObject* const spine = figure.Find("hips/spine");
        spine->SetActive(false);
        SceneObject* const arm = spine->Find("arm");
        if (!arm->GetComponent<Alarm>()) arm->AddComponent<Alarm>();
        Alarm::action = [&] {
            coat.GetBounds();
            deed();
        };
        skeleton.Optimize({});    // the arm is kept, and moves out of the spine
        skeleton.Restore();
        EXPECT_TRUE(figure.Find("hips/spine/arm/hand") || !skeleton.GetAvatar());
        Move();
        Drawn();
    }
    Alarm::action = nullptr;
}

TEST(Avatar, FindsBonesByPathAndRefusesWhatIsNoTree) {
    const AnimationClasses described;
    SceneObject& figure = SceneObject::Create("figure");
    SceneObject::Create("b", &SceneObject::Create("a", &figure));
    SceneObject::Create("a", &SceneObject::Create("b", &figure));
    const Ref<Avatar> avatar = Avatar::Of(figure);
    DestroyNow(&figure);
    EXPECT_EQ(avatar->Find("b"), 2);
    EXPECT_EQ(avatar->Find("b/a"), 3);
    EXPECT_EQ(avatar->PathOf(3), "b/a");
    for (const char* path : {"", "c", "a/a", "a/b/c", "/a"}) EXPECT_EQ(avatar->Find(path), -1) << path;

    const auto read = [](const char* text) {
        const Ref<Avatar> made = MakeAsset<Avatar>();
        ReadFields(made.Get(), TypeOf<Avatar>(), ParseJson(text), NoReferences());
        made->OnLoaded();
    };
    EXPECT_NO_THROW(read(R"({"bones": [{"name": "a"}, {"name": "b", "parent": 0}], "rest": [{}, {}]})"));
    EXPECT_THROW(read(R"({"bones": [{"name": "a", "parent": 0}], "rest": [{}]})"), ContentError);
    EXPECT_THROW(read(R"({"bones": [{"name": "a", "parent": -2}], "rest": [{}]})"), ContentError);
    EXPECT_THROW(read(R"({"bones": [{"name": "a"}], "rest": []})"), ContentError);
}

}    // namespace
}    // namespace engine

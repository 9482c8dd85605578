/*
 * Checks that parts worn by a figure follow its bones, even after the figure has removed most of
 * its bone objects to save work. MakeFigure builds a small skeleton, MakePart builds a mesh that
 * refers to the figure's bones by index, and BindBones joins the two. UseBoneOptimize then sends
 * the figure through its states over several frames, which FramesUntil steps through.
 * ExpectVertices compares baked vertices in world space, so the same check holds with and without
 * bone objects. The later tests cover when body and parts may become visible, and how arrays of
 * bones are lent out again.
 */
#include "actors/bones/BindBones.h"

#include "actors/bones/Bones.h"
#include "actors/render/ActorRender.h"
#include "actors/swaychain/Swaychain.h"
#include "engine/animation/Animator.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "engine/object/SceneObject.h"
#include "render/optimize/RendererVisibles.h"
#include "script/DescribeAll.h"
#include "support/AttachFixture.h"
#include "support/CapturedLog.h"

namespace client {
namespace {

using State = BindBones::State;

/// Figures with four bones, and parts to wear whose vertices are bound to one bone each.
class BindBonesTest : public AttachFixture {
protected:
    static void SetUpTestSuite() { DescribeAll(); }
    ~BindBonesTest() override {
        Scene::Clear();
        FinishDestroys();
    }

    BindBones& MakeFigure(SceneObject* parent = nullptr) {
        SceneObject& figure = SceneObject::Create("Hero", parent);
        SceneObject* above = &figure;
        for (const char* name : {"hips", "spine", "head"}) {
            above = &SceneObject::Create(name, above);
            // Each bone sits 1 above its parent, so hips, spine and head are at heights 1, 2 and 3
            // above the figure.
            above->GetTransform().SetLocalPosition({0, 1, 0});
        }
        figure.AddComponent<Animator>();
        AddLook(figure, *SceneObject::Create("body", &figure).AddComponent<SkinnedMeshRenderer>());
        BindBones& bones = *figure.AddComponent<BindBones>();
        for (const char* path : {"", "hips", "hips/spine", "hips/spine/head"}) {
            // The two lists run in parallel. Index 0 is the figure itself, which has no path and
            // gets -1; indexes 1 to 3 are hips, spine and head, and MakePart's indexes refer to
            // this order.
            bones.allBonesPathStrIds.push_back(*path ? NumberOf(path) : -1);
            bones.allBones.push_back(&(*path ? figure.Find(path) : &figure)->GetTransform());
        }
        // The head keeps its object when the skeleton is optimized; the first test finds it
        // directly below the figure afterwards.
        bones.keptTransformStrIds = {NumberOf("head")};
        return bones;
    }
    /// Creates a part with a vertex beside each of these bones.
    Bones& MakePart(const std::vector<int>& indexes, SceneObject* parent = nullptr) {
        SceneObject& part = SceneObject::Create("Coat", parent);
        // The part is inactive while it is put together, so that Bones is not enabled before its
        // renderer and indexes are set.
        part.SetActive(false);
        auto& skin = *SceneObject::Create("skin", &part).AddComponent<SkinnedMeshRenderer>();
        skin.mesh = MakeAsset<Mesh>();
        for (std::size_t i = 0; i < indexes.size(); ++i) {
            // With an identity bind pose the vertex appears 1 to the side of its bone. For index 3
            // and a figure at the origin that is (1, 3, 0).
            skin.mesh->positions.push_back({1, 0, 0});
            // The weight names the position in the part's own list; m_Indexes then leads from
            // there to the figure's bone.
            skin.mesh->boneWeights.push_back({{static_cast<std::uint16_t>(i)}, {1}});
            skin.mesh->bindPoses.push_back(Matrix4(1.0f));
        }
        AddLook(part, skin);
        Bones& bones = *part.AddComponent<Bones>();
        bones.skinnedMeshRenderer = &skin;
        bones.bonesIndex = MakeAsset<BonesIndex>();
        bones.bonesIndex->m_Indexes = indexes;
        bones.bonesIndex->m_RootBone = 1;
        part.SetActive(true);
        return bones;
    }
    static void AddLook(SceneObject& object, Renderer& renderer) {
        object.AddComponent<ActorRender>()->renderList = {{.renderer = &renderer}};
    }
    static void ExpectVertices(Bones& part, const std::vector<Vector3>& places) {
        const Ref<Mesh> baked = MakeAsset<Mesh>();
        part.skinnedMeshRenderer->Bake(*baked);
        // A differing count ends this helper here, so the loop below cannot read past the baked
        // vertices.
        ASSERT_EQ(baked->positions.size(), places.size());
        for (std::size_t i = 0; i < places.size(); ++i)
            EXPECT_LT(glm::distance(part.skinnedMeshRenderer->GetTransform().TransformPoint(baked->positions[i]), places[i]),
                      1e-4f);
    }
    /// Returns the number of frames until the figure reaches the state, at most 300.
    static int FramesUntil(const BindBones& figure, State state) {
        int frames = 0;
        // Gives 0 if the figure is in the state already, and 300 if it does not get there in time,
        // so callers that need the state must check it.
        while (figure.GetState() != state && frames < 300) {
            Pass();
            ++frames;
        }
        return frames;
    }
};

TEST_F(BindBonesTest, PartsMoveWithTheFigureWhateverItsSkeletonIsDoing) {
    BindBones& figure = MakeFigure();
    Bones &coat = MakePart({1, 3}), &hat = MakePart({3});
    coat.BindBones(&figure);
    EXPECT_TRUE(coat.skinnedMeshRenderer->IsEnabled());
    ExpectVertices(coat, {{1, 1, 0}, {1, 3, 0}});

    figure.UseBoneOptimize(true);
    EXPECT_GT(FramesUntil(figure, State::Optimized), 100) << "it waits a second first";
    EXPECT_FALSE(figure.owner.Find("hips"));
    // The kept bone has to be the same object as before, not a copy, so that pointers to it stay
    // valid.
    EXPECT_EQ(figure.owner.Find("head"), &figure.allBones[3]->owner);
    // The figure moves while most bone objects are gone. The vertices must still follow, from x =
    // 1 to x = 6.
    figure.GetTransform().SetPosition({5, 0, 0});
    ExpectVertices(coat, {{6, 1, 0}, {6, 3, 0}});
    // Moving the part below the figure must not shift its vertices a second time.
    coat.owner.SetParent(&figure.owner, false);
    ExpectVertices(coat, {{6, 1, 0}, {6, 3, 0}});
    coat.owner.SetActive(false);
    EXPECT_FALSE(coat.skinnedMeshRenderer->IsActiveAndEnabled()) << "clothes can be hidden";
    coat.owner.SetActive(true);

    // A new part needs bones that have no objects at the moment, so the figure must first bring
    // its skeleton back. The coat, bound earlier, has to stay in place meanwhile.
    hat.BindBones(&figure);
    EXPECT_EQ(figure.GetState(), State::Deoptimizing);
    EXPECT_TRUE(hat.skinnedMeshRenderer->bones.empty()) << "so it is not drawn yet";
    FramesUntil(figure, State::WaitOptimize);
    ExpectVertices(hat, {{6, 3, 0}});
    ExpectVertices(coat, {{6, 1, 0}, {6, 3, 0}});
    FramesUntil(figure, State::Optimized);
    ExpectVertices(hat, {{6, 3, 0}});

    hat.UnBindBones();
    // The renderer's object must be back below its own part, or it would stay behind with the
    // figure.
    EXPECT_EQ(hat.skinnedMeshRenderer->owner.GetParent(), &hat.owner);
    figure.UseBoneOptimize(false);
    // Switching the optimization off does not restore the bones by itself; that happens when the
    // figure is disabled and enabled again.
    EXPECT_EQ(figure.GetState(), State::Optimized);
    figure.owner.SetActive(false);
    figure.owner.SetActive(true);
    EXPECT_EQ(figure.GetState(), State::None);
    EXPECT_TRUE(figure.owner.Find("hips/spine/head"));
    ExpectVertices(coat, {{6, 1, 0}, {6, 3, 0}});
}

TEST_F(BindBonesTest, ClothesOfADestroyedFigureFitTheNextOne) {
    BindBones& figure = MakeFigure();
    Bones& coat = MakePart({1});
    coat.BindBones(&figure);
    // The coat was not unbound, so it still refers to a figure that no longer exists when it is
    // bound again.
    DestroyNow(&figure.owner);
    BindBones& next = MakeFigure();
    // The new figure stands elsewhere, so a vertex still tied to the old place would be found at x
    // = 1 instead of 6.
    next.GetTransform().SetPosition({5, 0, 0});
    coat.BindBones(&next);
    ExpectVertices(coat, {{6, 1, 0}});
}

TEST_F(BindBonesTest, HairIsAtRestWhileItsBonesHaveNoObjects) {
    BindBones& figure = MakeFigure();
    SceneObject* hair = &figure.owner;
    for (const char* name : {"Model", "Bip001", "bone_01", "tip"}) hair = &SceneObject::Create(name, hair);
    // The tip rests at (0, 0, 1), and gravity-like swinging shows as a negative height.
    hair->GetTransform().SetLocalPosition({0, 0, 1});
    figure.owner.GetComponent<Animator>()->Rebind();
    // This becomes index 4, the one the ribbon is bound to.
    figure.allBones.push_back(&hair->GetTransform());
    Bones& ribbon = MakePart({4});
    ribbon.BindBones(&figure);
    auto& chain = *figure.owner.AddComponent<Swaychain>();
    chain.InitSwaychain(Swaychain::RoleType::Man, 0, 0.1f, 0, 0, 0, 0, 0, 0, 0, 0, -0.01f, 0);
    figure.UseBoneOptimize(true);
    float lowest = 0;
    // The loop ends as soon as the figure is optimized, so the tip is not read once its object may
    // be gone.
    for (int frames = 0; frames < 300 && figure.GetState() != State::Optimized; ++frames) {
        FrameCalls::RunLateFrame();
        lowest = std::min(lowest, hair->GetTransform().GetPosition().y);
        Pass();
    }
    EXPECT_LT(lowest, -0.5f) << "it has been swinging";
    ASSERT_FALSE(figure.owner.Find("Model"));
    // The vertex is at the rest place (0, 0, 1) plus its own (1, 0, 0), not where the hair last
    // swung to.
    ExpectVertices(ribbon, {{1, 0, 1}});

    figure.UseBoneOptimize(false);
    figure.owner.SetActive(false);
    figure.owner.SetActive(true);
    // Without this reset the lowest point of the first swing would satisfy the check below.
    lowest = 0;
    for (int frames = 0; frames < 60; ++frames) {
        FrameCalls::RunLateFrame();
        // The tip is looked up by its path, because the objects under "Model" were gone in
        // between.
        lowest = std::min(lowest, figure.owner.Find("Model/Bip001/bone_01/tip")->GetTransform().GetPosition().y);
        Pass();
    }
    EXPECT_LT(lowest, -0.5f) << "it swings again";
}

TEST_F(BindBonesTest, AFigureMayBeDisabledWhileItsBonesAreRestored) {
    BindBones& figure = MakeFigure();
    figure.UseBoneOptimize(true);
    FramesUntil(figure, State::Optimized);
    Bones& coat = MakePart({1});
    coat.BindBones(&figure);
    // No frame passes after the coat is bound, so the figure is disabled while it is still
    // restoring its bones. Enabling it must find that work completed, with the wish to optimize
    // still in force.
    figure.owner.SetActive(false);
    figure.owner.SetActive(true);
    EXPECT_EQ(figure.GetState(), State::WaitOptimize);
    EXPECT_TRUE(coat.skinnedMeshRenderer->IsEnabled());
    ExpectVertices(coat, {{1, 1, 0}});
}

TEST_F(BindBonesTest, FiguresTakeTurnsAndDoNotWaitForDestroyedOnes) {
    std::vector<BindBones*> figures;
    for (int i = 0; i < 8; ++i) figures.push_back(&MakeFigure());
    const auto countFrames = [&](BindBones& last) {
        for (BindBones* figure : figures) figure->UseBoneOptimize(true);
        const int frames = FramesUntil(last, State::Optimized);
        return frames;
    };
    const int turns = countFrames(*figures.back()) - FramesUntil(*figures.front(), State::Optimized);
    // Besides the wait of over 100 frames that the first test shows, the last of eight figures has
    // to let the ones before it have their turns.
    EXPECT_GT(turns, 100 + 6);
    // Figures stop waiting in different ways; none of them may delay the others.
    Bones &coat = MakePart({1}), &hat = MakePart({3});
    for (int i = 0; i < 6; ++i) figures.push_back(&MakeFigure());
    // Figures 0 to 7 have been asked already; these are the six new ones, 8 to 13.
    for (std::size_t i = 8; i < figures.size(); ++i) figures[i]->UseBoneOptimize(true);
    FramesUntil(*figures[8], State::Optimizing);
    // Figure 8 gives up in the middle of its turn, 9 is disabled and 10 destroyed while they wait.
    figures[8]->UseBoneOptimize(false);
    figures[9]->owner.SetActive(false);
    DestroyNow(&figures[10]->owner);
    // The coat makes figure 0 want its bones back, and it is disabled before that can finish.
    coat.BindBones(figures[0]);
    figures[0]->owner.SetActive(false);
    figures[1]->owner.SetActive(false);
    hat.BindBones(figures[1]);    // binding a part to an inactive figure does not make it wait
    for (int i = 11; i < 14; ++i) DestroyNow(&figures[i]->owner);
    BindBones& next = MakeFigure();
    next.UseBoneOptimize(true);
    FramesUntil(next, State::Optimizing);
    // Once its turn has begun, the new figure may need no more than one further frame, whatever
    // became of the others.
    EXPECT_LE(FramesUntil(next, State::Optimized), 1);
}

TEST_F(BindBonesTest, BodyAndPartsShowTogether) {
    BindBones& figure = MakeFigure();
    Bones &coat = MakePart({1}), &hat = MakePart({3});
    const auto body = figure.owner.GetComponent<ActorRender>();
    const auto isShown = [](const ActorRender& look) { return !look.renderList[0].renderer->isForcedOff; };
    // The body starts hidden, since no part has been bound yet.
    EXPECT_FALSE(isShown(*body));
    coat.BindBones(&figure);
    EXPECT_TRUE(isShown(*body)) << "its one part is there";

    ActorRender& lateLook = *hat.owner.GetComponent<ActorRender>();
    constexpr int mesh = static_cast<int>(RendererVisibles::RenderingReason::Mesh);
    // True stands for a mesh that is still loading. It is set before binding, so the hat arrives
    // unfinished.
    lateLook.SetRenderingValue(true, mesh);
    hat.BindBones(&figure);
    Pass(3);
    // The coat was complete, but it has to disappear with the body until the hat is ready too.
    EXPECT_FALSE(isShown(*body));
    EXPECT_FALSE(isShown(*coat.owner.GetComponent<ActorRender>()));
    lateLook.SetRenderingValue(false, mesh);
    // The hat does not appear by itself when its mesh is there; the next frame shows the three
    // together.
    EXPECT_FALSE(isShown(lateLook));
    Pass();
    EXPECT_TRUE(isShown(*body) && isShown(lateLook) && isShown(*coat.owner.GetComponent<ActorRender>()));

    figure.owner.SetActive(false);
    // Now the body is the unfinished one, and the parts have to wait for it in turn.
    body->SetRenderingValue(true, mesh);
    figure.owner.SetActive(true);
    Pass();
    EXPECT_FALSE(isShown(lateLook)) << "it would float in the air";
    body->SetRenderingValue(false, mesh);
    Pass();
    EXPECT_TRUE(isShown(*body) && isShown(lateLook));

    lateLook.SetRenderingValue(true, mesh);
    hat.UnBindBones();
    lateLook.SetRenderingValue(false, mesh);
    // An unbound hat no longer depends on the figure, so both appear without a frame in between.
    EXPECT_TRUE(isShown(lateLook));
    EXPECT_TRUE(isShown(*body));

    lateLook.SetRenderingValue(true, mesh);
    hat.BindBones(&figure);
    Pass();
    EXPECT_FALSE(isShown(*body));
    hat.owner.SetActive(false);    // so it loads nothing any more
    Pass();
    EXPECT_TRUE(isShown(*body)) << "a hidden hat hides nobody";

    hat.UnBindBones();
    coat.UnBindBones();
    figure.owner.SetActive(false);
    // Binding and unbinding happen while the figure is inactive, so it must not go on waiting for
    // a coat that has left.
    coat.BindBones(&figure);
    coat.UnBindBones();
    figure.owner.SetActive(true);
    Pass();
    EXPECT_TRUE(isShown(*body)) << "it was hidden while the coat was tried on and taken off";
}

TEST_F(BindBonesTest, PartsMayBeAddedBeforeAFigureIsEnabled) {
    SceneObject& room = SceneObject::Create("Room");
    // With the room inactive, neither figure nor coat has been enabled when they are bound; the
    // binding has to take effect once the room is activated.
    room.SetActive(false);
    BindBones& figure = MakeFigure(&room);
    Bones& coat = MakePart({1}, &room);
    coat.BindBones(&figure);
    ActorRender &body = *figure.owner.GetComponent<ActorRender>(), &look = *coat.owner.GetComponent<ActorRender>();
    constexpr int mesh = static_cast<int>(RendererVisibles::RenderingReason::Mesh);
    look.SetRenderingValue(true, mesh);
    room.SetActive(true);
    Pass();
    EXPECT_TRUE(body.renderList[0].renderer->isForcedOff) << "the coat is still loading";
    look.SetRenderingValue(false, mesh);
    Pass();
    for (const ActorRender* shown : {&body, &look}) EXPECT_FALSE(shown->renderList[0].renderer->isForcedOff);
    ExpectVertices(coat, {{1, 1, 0}});
    coat.UnBindBones();
    EXPECT_TRUE(coat.skinnedMeshRenderer->bones.empty()) << "it had none";
}

TEST_F(BindBonesTest, ArraysOfBonesAreReused) {
    BindBones& figure = MakeFigure();
    // 21 entries refer to bone 1, except entry 3, whose index 77 lies outside the figure's four
    // bones.
    std::vector<int> indexes(21, 1);
    indexes[3] = 77;
    Bones& coat = MakePart(indexes);
    CapturedLog log;
    coat.BindBones(&figure);
    EXPECT_EQ(log.Count("BigBug 获取不存在的骨骼点 Hero 77"), 1);
    const std::vector<Ref<Transform>>& bones = coat.skinnedMeshRenderer->bones;
    // The array is longer than the 21 bones needed, so that parts of different sizes can use the
    // same one. Entries without a bone stay null, both the missing one and those past the end.
    EXPECT_EQ(bones.size(), 70u);
    EXPECT_TRUE(bones[20]);
    EXPECT_FALSE(bones[3] || bones[21]);
    // Remembers where the array lies, to recognize it when the next part gets it.
    const auto* lent = bones.data();
    coat.UnBindBones();
    // The reference still names the coat's own list, which must have given its array away.
    EXPECT_TRUE(bones.empty());
    Bones& other = MakePart(std::vector<int>(30, 1));
    other.BindBones(&figure);
    EXPECT_EQ(other.skinnedMeshRenderer->bones.data(), lent);
    // The other part fills entries 0 to 29, so the first one after them has to be null.
    EXPECT_FALSE(other.skinnedMeshRenderer->bones[30]);
}

}    // namespace
}    // namespace client

// Compares a crowd of animated figures with the simplest loops that move and draw the same. "Step" measures until the skin matrices
// are ready; "Frame" also draws, and waits for the GPU.
#include <benchmark/benchmark.h>

#include "engine/animation/Animator.h"
#include "engine/animation/TimelineDirector.h"
#include "engine/app/Application.h"
#include "engine/base/Clock.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/SkinnedMeshRenderer.h"
#include "engine/graphics/device/gl/Gl.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"

namespace engine {
namespace {

constexpr int figureCount = 200, boneCount = 50, vertexCount = 2000, keyCount = 31;
constexpr int castCount = 10;    // the number of figures in a cutscene
constexpr double step = 1 / 60.0;

constexpr const char* shaderText = R"({"name": "Figure", "passes": [{"name": "Forward", "tag": "Forward"}]}
---
interpolated vec3 normal;
#ifdef VERTEX
void main() { normal = DirectionToWorld(vertexNormal); gl_Position = LocalToClip(vertexPosition); }
#else
void main() { fragmentColor = vec4(vec3(0.3 + 0.7 * max(0.0, dot(normalize(normal), vec3(0.5, 0.7, -0.5)))), 1.0); }
#endif
)";

/// The skeleton has ten arms of five bones each. These functions give a bone's parent, its offset and its rotation.
int ParentOf(int bone) { return bone % 5 == 0 ? -1 : bone - 1; }
// The first bone of an arm stands 1 above the figure's origin, the others 0.2 along the bone
// before. Bone 7 has parent 6, while bone 5 has none and starts a new arm.
Vector3 OffsetOf(int bone) { return bone % 5 == 0 ? Vector3(0, 1, 0) : Vector3(0.2f, 0, 0); }
// The swing follows a full sine wave over the keys, so the last key equals the first and the loop
// has no jump. The first bone of each arm adds 36 degrees for each arm before it: bone 15 starts
// arm 3 and gets 15 / 5 * 36 = 108. For the other bones the comparison gives 0. The clips differ
// in the axis.
Quaternion TurnAt(int clip, int bone, int key) {
    const float way = static_cast<float>(key) / (keyCount - 1) * 2 * pi;
    return AngleAxis(static_cast<float>(bone / 5 * 36 * (bone % 5 == 0)) + 20 * std::sin(way + static_cast<float>(bone)),
                     clip == 0 ? up : right);
}
// 20 figures in a row, 10 rows. Figure 47 is in column 7 and row 2: x = 7 * 2 - 19 = -5 and y = 2
// * 2 - 9 = -5.
Vector3 PlaceOf(int figure) { return {figure % 20 * 2 - 19, figure / 20 * 2 - 9, 25}; }
/// The start time of a figure's clip, so that all figures have different poses.
float StartOf(int figure) { return static_cast<float>(figure) / figureCount; }

/// A mesh of round arms. Each vertex follows the nearest bone and the one before it.
Ref<Mesh> MakeMesh() {
    Ref<Mesh> mesh = MakeAsset<Mesh>();
    std::vector<Matrix4> places;
    for (int bone = 0; bone < boneCount; ++bone) {
        // The same pose in which Crowd creates its bones, so the skin matrices leave the mesh
        // unchanged there. A parent has a lower number than its bone, so its place is already in
        // the list.
        const Matrix4 place = Pose(OffsetOf(bone), TurnAt(0, bone, 0), Vector3(1));
        places.push_back(ParentOf(bone) < 0 ? place : places[ParentOf(bone)] * place);
        mesh->bindPoses.push_back(glm::inverse(places[bone]));
    }
    // 2000 / 50 / 8 = 5 rings for each bone. With other constants the divisions must leave no
    // remainder, or the mesh gets fewer vertices than vertexCount.
    constexpr int around = 8, rings = vertexCount / boneCount / around;
    std::vector<std::uint32_t> indices;
    for (int bone = 0; bone < boneCount; ++bone)
        for (int ring = 0; ring < rings; ++ring)
            for (int i = 0; i < around; ++i) {
                const float angle = 2 * pi * static_cast<float>(i) / around;
                const Vector3 outwards(0, std::cos(angle), std::sin(angle));
                const Vector3 along(0.2f * static_cast<float>(ring) / rings, 0, 0);
                mesh->positions.push_back(TransformPoint(places[bone], along + outwards * 0.05f));
                mesh->normals.push_back(TransformVector(places[bone], outwards));
                const auto number = static_cast<std::uint16_t>(bone);
                // The first bone of an arm has parent -1, which as an unsigned number would be
                // 65535. max turns it into bone 0.
                mesh->boneWeights.push_back({{number, static_cast<std::uint16_t>(std::max(ParentOf(bone), 0))}, {0.8f, 0.2f}});
                // The last corner of a ring joins the first: corner 15 has i = 7, so next is 15 -
                // 7 + 0 = 8.
                const auto corner = static_cast<std::uint32_t>(mesh->positions.size() - 1), next = corner - i + (i + 1) % around;
                // Joins this ring to the following one, which may belong to the next bone. The
                // last ring of an arm is left out, as the ring after it belongs to another arm or
                // does not exist.
                if (ring + 1 < rings || bone % 5 < 4)
                    for (const std::uint32_t each : {corner, next, corner + around, next, next + around, corner + around})
                        indices.push_back(each);
            }
    mesh->SetIndices(indices);
    mesh->FindBounds();
    return mesh;
}

Ref<AnimationClip> MakeClip(const Avatar& avatar, int number) {
    Ref<AnimationClip> clip = MakeAsset<AnimationClip>();
    clip->name = "clip " + std::to_string(number);
    clip->length = 1;
    clip->isLooping = true;
    std::vector<float> times;
    for (int key = 0; key < keyCount; ++key) times.push_back(static_cast<float>(key) / (keyCount - 1));
    for (int bone = 0; bone < boneCount; ++bone) {
        std::vector<Quaternion> turns;
        for (int key = 0; key < keyCount; ++key) turns.push_back(TurnAt(number, bone, key));
        // The keys are stored under the path of the bone, so the avatar must number the bones as
        // this code does.
        clip->AddRotations(avatar.PathOf(bone), times, turns);
    }
    return clip;
}

struct Classes {
    Classes() { DescribeEngine(); }    // a base class, so that this runs before the members are constructed
};

// A scene with the engine's own animators and skins. The constructor builds it with one avatar,
// controller, mesh and material for all figures. Fade, Optimize, Direct and LeaveCast then change
// it, and Step or Frame runs it.
struct Crowd : Classes {
    explicit Crowd(bool isSilent = true, Vector3 offset = {}) {
        // Each frame advances by the same time however long it takes, so slow and fast runs
        // compute the same poses.
        Clock::SetStep(step);
        Graphics::Initialize({.width = 640, .height = 360, .isHeadless = true, .isSilent = isSilent});
        camera.clearMode = CameraClear::Color;
        const Ref<Material> material = Material::Create(Shader::Create(shaderText));
        const Ref<Mesh> mesh = MakeMesh();
        for (int i = 0; i < figureCount; ++i) {
            SceneObject& figure = SceneObject::Create("figure");
            figure.GetTransform().SetPosition(PlaceOf(i) + offset);
            auto& skin = *SceneObject::Create("skin").AddComponent<SkinnedMeshRenderer>();
            std::vector<SceneObject*> bones;
            for (int bone = 0; bone < boneCount; ++bone) {
                bones.push_back(
                    &SceneObject::Create("bone" + std::to_string(bone), ParentOf(bone) < 0 ? &figure : bones[ParentOf(bone)]));
                bones[bone]->GetTransform().SetLocalPosition(OffsetOf(bone));
                bones[bone]->GetTransform().SetLocalRotation(TurnAt(0, bone, 0));
                skin.bones.push_back(&bones[bone]->GetTransform());
            }
            // Done for the first figure, before its skin becomes a child, so the avatar is made
            // from the bones alone.
            if (!avatar) MakeController(Avatar::Of(figure));
            skin.owner.SetParent(&figure, false);
            skin.mesh = mesh;
            skin.SetMaterial(material);
            skin.localBounds = {{}, Vector3(1.5f)};
            skin.rootBone = &figure.GetTransform();
            Animator* animator = figure.AddComponent<Animator>();
            animator->avatar = avatar;
            animator->controller = controller;
            animator->Play("one", 0, StartOf(i));
            animators.push_back(animator);
            skins.push_back(&skin);
        }
        view.camera = &camera;
    }
    ~Crowd() {
        Scene::Clear();
        FinishDestroys();
        Graphics::ShutDown();
        Clock::SetStep(0);
    }

    void MakeController(const Ref<Avatar>& newAvatar) {
        avatar = newAvatar;
        controller = MakeAsset<AnimatorController>();
        auto& layer = controller->layers.emplace_back();
        for (const char* name : {"one", "other"}) {
            layer.states.push_back({.name = name});
            // The state is already in the list, so its size less one is the clip's number: 0 for
            // "one" and 1 for "other".
            layer.states.back().clip = MakeClip(*avatar, static_cast<int>(layer.states.size()) - 1);
        }
        controller->OnLoaded();
    }
    /// Starts a very long fade, so that both clips play from now on.
    void Fade() {
        for (Animator* animator : animators) animator->CrossFade("other", 1e6f, 0, 0);
    }
    void Optimize() {
        for (Animator* animator : animators) animator->GetSkeleton().Optimize({});
    }

    /// The first ten figures play the clip in a cutscene, divided into this number of slots.
    void Direct(int slots) {
        TimelineDirector& director = *SceneObject::Create("director").AddComponent<TimelineDirector>();
        director.timeline = MakeAsset<Timeline>();
        director.wrapMode = DirectorWrapMode::Loop;
        for (int i = 0; i < castCount; ++i) {
            const auto track = director.timeline->AddTrack("track" + std::to_string(i));
            // The slots follow one another without gaps, each one second long like the clip.
            // clipIn starts figure i where its animator would: figure 5 at 5 / 200 = 0.025.
            for (int k = 0; k < slots; ++k)
                track->slots.push_back(
                    {.clip = controller->layers[0].states[0].clip, .start = 1.0 * k, .duration = 1, .clipIn = StartOf(i)});
            director.Bind(track, &animators[i]->owner);
        }
        director.timeline->OnLoaded();
        director.Play();
    }
    // Keeps the figures that Direct uses. The pointers in `animators` and `skins` from index 10 on
    // are invalid afterwards, so Step, Fade and Optimize, which walk whole lists, must not follow.
    void LeaveCast() {
        for (int i = castCount; i < figureCount; ++i) Destroy(&animators[i]->owner);
        FinishDestroys();
    }

    // Collects the draw items itself instead of rendering. The skins are asked last, when the
    // animation and the late calls have placed the bones.
    void Step() {
        Clock::BeginFrame();
        FrameCalls::RunFrame();
        FrameCalls::RunAnimation();
        FrameCalls::RunLateFrame();
        view.items.clear();
        for (SkinnedMeshRenderer* skin : skins) skin->AddTo(view);
    }
    void Frame() {
        Clock::BeginFrame();
        FrameCalls::RunFrame();
        FrameCalls::RunAnimation();
        FrameCalls::RunLateFrame();
        Graphics::Render();
    }

    Camera& camera = *SceneObject::Create("Camera").AddComponent<Camera>();
    Ref<Avatar> avatar;
    Ref<AnimatorController> controller;
    std::vector<Animator*> animators;
    std::vector<SkinnedMeshRenderer*> skins;
    DrawList view;
};

/// The reference for `Crowd`: keys at equal distances, one loop over the bones, and three matrix rows for each bone.
struct BareCrowd {
    BareCrowd() {
        // Keys are the outer loop and bones the inner, which gives the index key * boneCount +
        // bone that Sample reads.
        for (int clip = 0; clip < 2; ++clip)
            for (int key = 0; key < keyCount; ++key)
                for (int bone = 0; bone < boneCount; ++bone) turns[clip].push_back(TurnAt(clip, bone, key));
        const Ref<Mesh> mesh = MakeMesh();
        bindPoses = mesh->bindPoses;
        rows.resize(figureCount * rowsPerFigure);
    }
    Quaternion Sample(int clip, int bone, float time) const {
        const float place = time * (keyCount - 1);
        // At time 0.99, place is 29.7, so keys 29 and 30 are blended with part 0.7. The minimum
        // keeps key + 1 in range if the time is 1.
        const int key = std::min(static_cast<int>(place), keyCount - 2);
        const Quaternion &from = turns[clip][key * boneCount + bone], &to = turns[clip][(key + 1) * boneCount + bone];
        const float part = place - static_cast<float>(key);
        return glm::normalize(from * (1 - part) + to * part);
    }
    void Step(float seconds, bool isFading) {
        std::array<Matrix4, boneCount> places;
        for (int figure = 0; figure < figureCount; ++figure) {
            const float time = std::fmod(StartOf(figure) + seconds, 1.0f);
            // A figure's rows begin with one of ones, followed by three for each of the 50 bones,
            // 151 in all. The other 9 are padding.
            Vector4* row = &rows[figure * rowsPerFigure];
            *row++ = Vector4(1);
            for (int bone = 0; bone < boneCount; ++bone) {
                Quaternion turn = Sample(0, bone, time);
                if (isFading) {
                    const Quaternion other = Sample(1, bone, time);
                    // A quaternion and its negative are the same turn. Flipping the sign if the
                    // dot product is negative blends along the shorter way.
                    turn = glm::normalize(turn * 0.5f + other * (glm::dot(turn, other) < 0 ? -0.5f : 0.5f));
                }
                const Matrix4 local = Pose(OffsetOf(bone), turn, Vector3(1));
                places[bone] = ParentOf(bone) < 0 ? local : places[ParentOf(bone)] * local;
                const Matrix4 move = places[bone] * bindPoses[bone];
                // glm stores columns, so move[column][i] collects row i. The fourth row is 0, 0,
                // 0, 1 for each bone and is left out.
                for (int i = 0; i < 3; ++i) *row++ = {move[0][i], move[1][i], move[2][i], move[3][i]};
            }
        }
        benchmark::DoNotOptimize(rows.data());
    }

    static constexpr int rowsPerFigure = 160;    // rounded up, as uniform blocks must start at a multiple of 256 bytes
    std::vector<Quaternion> turns[2];
    std::vector<Matrix4> bindPoses;
    std::vector<Vector4> rows;
};

void BareStep(benchmark::State& bench, bool isFading) {
    BareCrowd crowd;
    float seconds = 0;
    for (auto _ : bench) crowd.Step(seconds += step, isFading);
}
BENCHMARK_CAPTURE(BareStep, OneClip, false)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(BareStep, Fade, true)->Unit(benchmark::kMicrosecond);

enum class Kind { OneClip, Fade, Optimized, StoppedOutOfView };

void Step(benchmark::State& bench, Kind kind) {
    // Moves the figures from z = 25 to z = -975, behind the camera.
    Crowd crowd(true, kind == Kind::StoppedOutOfView ? Vector3(0, 0, -1000) : Vector3());
    crowd.view.planes = PlanesOf(crowd.camera.GetCullingMatrix());
    for (Animator* animator : crowd.animators)
        if (kind == Kind::StoppedOutOfView) animator->cullingMode = AnimatorCullingMode::StopWhenUnseen;
    for (int i = 0; i < 20; ++i) crowd.Step();
    if (kind == Kind::Fade) crowd.Fade();
    if (kind == Kind::Optimized) crowd.Optimize();
    // The first step after a change of mode is not timed, as it may have to set things up.
    crowd.Step();
    for (auto _ : bench) crowd.Step();
    // It is an error if figures in view do not give 200 items, and also if the stopped ones do,
    // since they should have been culled.
    if ((crowd.view.items.size() == figureCount) == (kind == Kind::StoppedOutOfView)) bench.SkipWithError("figures are missing");
}
BENCHMARK_CAPTURE(Step, OneClip, Kind::OneClip)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Step, Fade, Kind::Fade)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Step, Optimized, Kind::Optimized)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Step, StoppedOutOfView, Kind::StoppedOutOfView)->Unit(benchmark::kMicrosecond);

/// Ten figures play by their animators, or with `slots` in a cutscene with that number of slots in each track.
void Cast(benchmark::State& bench, int slots) {
    Crowd crowd;
    crowd.LeaveCast();
    if (slots > 0) crowd.Direct(slots);
    for (auto _ : bench) {
        Clock::BeginFrame();
        FrameCalls::RunAnimation();
    }
    // A dot product of 1 means that the bone still has its turn from creation, so nothing has
    // moved it.
    const Transform& arm = crowd.animators[0]->owner.Find("bone0/bone1")->GetTransform();
    if (glm::dot(arm.GetLocalRotation(), TurnAt(0, 1, 0)) == 1) bench.SkipWithError("the figures do not move");
}
BENCHMARK_CAPTURE(Cast, ByAnimators, 0)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Cast, TenSlots, 10)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Cast, ThousandSlots, 1000)->Unit(benchmark::kMicrosecond);

void Frame(benchmark::State& bench, bool isOptimized) {
    Crowd crowd(false);
    crowd.Frame();
    if (isOptimized) crowd.Optimize();
    for (auto _ : bench) {
        crowd.Frame();
        glFinish();
    }
    if (Graphics::GetFigures().instances < figureCount) bench.SkipWithError("figures are missing");
}
BENCHMARK_CAPTURE(Frame, OneClip, false)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Frame, Optimized, true)->Unit(benchmark::kMillisecond)->UseRealTime();

void BareFrame(benchmark::State& bench) {
    Crowd drawn(false);
    drawn.Frame();    // leaves the program, mesh and target bound for the loop below
    BareCrowd crowd;
    GLint program = 0;
    glGetIntegerv(GL_CURRENT_PROGRAM, &program);
    const GLint matrixPlace = glGetUniformLocation(program, "_ObjectToWorld");
    const GLuint block = glGetUniformBlockIndex(program, "Bones");
    GLint blockSize = 0;
    glGetActiveUniformBlockiv(program, block, GL_UNIFORM_BLOCK_DATA_SIZE, &blockSize);
    glUniformBlockBinding(program, block, 0);
    // The shader's block can be larger than a figure's 160 rows, and each bound range has the size
    // of the block. The extra rows keep the range of the last figure inside the buffer.
    crowd.rows.resize(crowd.rows.size() + blockSize / sizeof(Vector4));
    GLuint bones = 0;
    glGenBuffers(1, &bones);
    glBindBuffer(GL_UNIFORM_BUFFER, bones);
    const int indexCount = drawn.skins.front()->mesh->GetIndexCount(0);
    float seconds = 0;
    for (auto _ : bench) {
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        crowd.Step(seconds += step, false);
        glBufferData(GL_UNIFORM_BUFFER, static_cast<GLsizeiptr>(crowd.rows.size() * sizeof(Vector4)), crowd.rows.data(),
                     GL_STREAM_DRAW);
        for (int i = 0; i < figureCount; ++i) {
            const Matrix4 matrix = Pose(PlaceOf(i), noRotation, Vector3(1));
            glUniformMatrix4fv(matrixPlace, 1, GL_FALSE, &matrix[0].x);
            // Figure i starts at i * 160 * 16 bytes, so figure 3 at 7680, a multiple of 256.
            glBindBufferRange(GL_UNIFORM_BUFFER, 0, bones, i * BareCrowd::rowsPerFigure * static_cast<GLintptr>(sizeof(Vector4)),
                              blockSize);
            // Takes the indices from the buffer that the drawn frame left bound, starting at 0.
            // They are 16 bits wide, which is enough for 2,000 vertices.
            glDrawElements(GL_TRIANGLES, indexCount, GL_UNSIGNED_SHORT, nullptr);
        }
        glFinish();
    }
    glDeleteBuffers(1, &bones);
}
BENCHMARK(BareFrame)->Unit(benchmark::kMillisecond)->UseRealTime();

}    // namespace
}    // namespace engine

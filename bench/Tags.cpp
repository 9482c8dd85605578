// Compares 200 names that follow people's heads while the camera moves with a plain loop that calculates their places and writes
// their letters into one mesh. Measures until the mesh is on the GPU, without the drawing.
#include <benchmark/benchmark.h>

#include "engine/base/Clock.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/components/DrawItem.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/graphics/shading/Shader.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "engine/ui/UI.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/Text.h"
#include "ui/DescribeUIFramework.h"
#include "ui/widgets/UIFollowDistance.h"
#include "ui/widgets/UIFollowTarget.h"

namespace client {
namespace {

constexpr int tagCount = 200;
constexpr const char* name = "Fisherman";
// Must be the length of the name above, as WriteLetters only counts letters and never reads the
// name.
constexpr int letterCount = 9;

// The world that both benchmarks share. They differ only in whether the heads get tags, so the
// camera and the places to calculate are the same.
struct People {
    explicit People(bool hasTags) {
        DescribeObjects();
        DescribeGraphics();
        DescribeUI();
        DescribeUIFramework();
        Graphics::Initialize({.width = 1280, .height = 720, .isHeadless = true});
        for (const char* file : {"UIDefault", "UIWhite", "UIFont"})
            shaders.push_back(Shader::Create(*ReadFile(Path(SOURCE_DIR) / "shaders/ui" / (std::string(file) + ".shader"))));
        SceneObject& eye = SceneObject::Create("Eye");
        eye.tag = "MainCamera";
        camera = eye.AddComponent<Camera>();
        canvas = SceneObject::Create("Canvas").AddComponent<Canvas>();
        for (int i = 0; i < tagCount; ++i) {
            Transform& head = SceneObject::Create("Head").GetTransform();
            // Twenty columns and ten rows, at seven depths. Head 47 stands at x = 7 - 10 = -3, y =
            // 2 - 5 = -3 and z = 12 + 5 = 17.
            head.SetPosition({i % 20 - 10, i / 20 - 5, 12 + i % 7});
            heads.push_back(&head);
            if (hasTags) AddTag(head);
        }
        Clock::SetStep(0.02);
    }
    // The scene and the shaders are released while the graphics still run. The clock's step is
    // reset for whatever runs next in this process.
    ~People() {
        Clock::SetStep(0);
        Scene::Clear();
        shaders.clear();
        Graphics::ShutDown();
    }
    void AddTag(Transform& head) {
        SceneObject& tag = SceneObject::Create("Tag", &canvas->owner);
        auto* text = tag.AddComponent<Text>();
        text->SetFontSize(16);
        text->SetText(name);
        auto& follow = *tag.AddComponent<UIFollowTarget>();
        follow.target = &head;
        follow.canvas = canvas;
        auto& distance = *tag.AddComponent<UIFollowDistance>();
        // The heads are between 12 and 22 units from the camera, so all of them lie within these
        // limits.
        distance.SetMinDistance(10);
        distance.SetMaxDistance(45);
        distance.SetTargetTransform(&head);
    }
    void MoveCamera() {
        Clock::BeginFrame();
        // The camera goes from 0.1 to 0.9, then back to 0, and repeats this every ten frames. It
        // is never in the same place twice in a row, so each frame has new places to calculate.
        camera->GetTransform().SetPosition({0.1f * static_cast<float>(++frame % 10), 0, 0});
    }

    std::vector<Ref<Shader>> shaders;
    // These pointers don't own anything. They are valid until the scene is cleared.
    std::vector<Transform*> heads;
    Ref<Camera> camera;
    Ref<Canvas> canvas;
    int frame = 0;
};

void FollowPeople(benchmark::State& bench) {
    People people(true);
    DrawList list;
    for (auto _ : bench) {
        people.MoveCamera();
        // The order matters: the late calls move the tags, the UI update takes in the changes, and
        // only then are the draw items collected.
        FrameCalls::RunLateFrame();
        UI::Update();
        list.items.clear();
        DrawSource::CollectAll(list);
        // Asking for the GPU mesh brings the upload into the measured time, as in WriteLetters.
        for (const DrawItem& item : list.items) item.mesh->GetGpu();
    }
}
BENCHMARK(FollowPeople)->Unit(benchmark::kMicrosecond);

void WriteLetters(benchmark::State& bench) {
    People people(false);
    const Ref<Mesh> mesh = MakeAsset<Mesh>();
    for (auto _ : bench) {
        people.MoveCamera();
        mesh->Clear();
        for (const Transform* head : people.heads) {
            // One projection per head. The letters are only shifted on the screen from there.
            const Vector3 place = people.camera->WorldToScreen(head->GetPosition());
            for (int letter = 0; letter < letterCount; ++letter) {
                // The number of the letter's first corner, as the indices count through the whole
                // mesh: 0, 4, 8 and so on.
                const auto first = static_cast<std::uint32_t>(mesh->positions.size());
                for (const Vector2& corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
                    // Each letter takes 9 by 16 pixels, so letter 2 reaches from 18 to 27 to the
                    // right of the head's place.
                    mesh->positions.push_back(
                        {place.x + (static_cast<float>(letter) + corner.x) * 9, place.y + corner.y * 16, 0});
                    mesh->uvs[0].push_back(corner);
                    mesh->colors.push_back({});
                }
                // Two triangles share a diagonal. For the second letter they are 4, 5, 6 and 6, 7,
                // 4.
                mesh->indices.insert(mesh->indices.end(), {first, first + 1, first + 2, first + 2, first + 3, first});
            }
        }
        // One part covers all 200 * 9 * 6 = 10800 indices, so it can only be added after the last
        // letter.
        mesh->parts.push_back({0, static_cast<int>(mesh->indices.size())});
        mesh->MarkChanged();
        mesh->GetGpu();
    }
}
BENCHMARK(WriteLetters)->Unit(benchmark::kMicrosecond);

}    // namespace
}    // namespace client

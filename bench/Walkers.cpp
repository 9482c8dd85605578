// Measures people who walk about the isle, next to the ray casts and transform changes that walking needs.

#include <benchmark/benchmark.h>

#include <cmath>

#include "actors/movement/MoveableObject.h"
#include "core/util/GameLayers.h"
#include "engine/physics/Physics.h"
#include "support/Isle.h"

namespace client {
namespace {

constexpr int count = 200;
constexpr double frame = 1 / 60.0;
constexpr float speed = 2;

/// Starts near the village square and walks straight on.
struct Walker {
    // Points into the scene and doesn't own the object. Each benchmark destroys its walkers at its
    // end.
    Transform* transform;
    // The way is a level direction of length 1, so a step is simply way times distance.
    Vector3 place, way;
};

std::vector<Walker> AddWalkers() {
    if (!Isle::StartDrawing(64, 64)) throw std::runtime_error("There is no way to draw");
    // Static, so both benchmarks share one isle and its loading is paid once. That is also why
    // they must remove their walkers.
    static Isle isle(Path(BUILD_DIR) / "walkers");
    // The comma expression runs Show only when this variable is first initialized. A plain call
    // would add the isle again for each benchmark.
    static const bool isShown = (isle.Show(), true);
    static_cast<void>(isShown);
    std::vector<Walker> walkers;
    for (int i = 0; i < count; ++i) {
        // Spreads the walkers over 20 distances from 2 to 9.6. Walker 21, for example, starts at 2
        // + 1 * 0.4 = 2.4.
        const float angle = static_cast<float>(i) * 0.7f, distance = 2 + static_cast<float>(i % 20) * 0.4f;
        const Vector3 way(std::sin(angle), 0, std::cos(angle));
        walkers.push_back({&SceneObject::Create("Walker").GetTransform(), way * distance, way});
    }
    return walkers;
}

void BeginFrame(int& frames) {
    // Each frame takes 1/60 s of game time however long the iteration really takes, so the walkers
    // cover the same ground on every machine.
    Clock::Advance(frame);
    Clock::BeginFrame();
    // Go back to the square from time to time, before they reach the sea.
    frames = (frames + 1) % 300;
}

void Walk(benchmark::State& bench) {
    std::vector<Walker> walkers = AddWalkers();
    std::vector<MoveableObject*> movers;
    for (const Walker& walker : walkers) movers.push_back(walker.transform->owner.AddComponent<MoveableObject>());
    // BeginFrame counts up first, so -1 makes the first iteration frame 0, which puts the walkers
    // in their places.
    int frames = -1;
    for (auto _ : bench) {
        BeginFrame(frames);
        if (frames == 0)
            for (int i = 0; i < count; ++i) {
                movers[i]->SetPosition(walkers[i].place);
                // The target is far beyond what 300 frames, or 5 seconds, allow at this speed, so
                // the walkers are still moving when they are put back.
                movers[i]->MoveTo(walkers[i].way * 1000.0f, speed);
            }
        // The benchmark calls the movers itself, and finishes OnFrame for all of them before the
        // first OnLateFrame.
        for (MoveableObject* mover : movers) mover->OnFrame();
        for (MoveableObject* mover : movers) mover->OnLateFrame();
    }
    for (const Walker& walker : walkers) DestroyNow(&walker.transform->owner);
}
BENCHMARK(Walk)->Unit(benchmark::kMicrosecond);

void CastAndPlace(benchmark::State& bench) {
    std::vector<Walker> walkers = AddWalkers();
    // Keeps the first places, because the loop changes them. Copying them back leaves the
    // transform pointers the same.
    const std::vector<Walker> start = walkers;
    const LayerMask ground = GameLayers::MaskOf({GameLayers::Walkable});
    int frames = -1;
    for (auto _ : bench) {
        BeginFrame(frames);
        if (frames == 0) walkers = start;
        for (Walker& walker : walkers) {
            // A step is 2 * 1/60, about 0.033, so 300 frames move a walker by about 10.
            walker.place += walker.way * (speed * Clock::UnscaledFrameTime());
            // Casts straight down from far above the ground. Without a hit, the walker keeps its
            // last height.
            if (const auto hit = Physics::Raycast({{walker.place.x, 10000, walker.place.z}, -up}, Physics::unlimited, ground))
                walker.place.y = hit->point.y;
            walker.transform->SetPosition(walker.place);
        }
    }
    for (const Walker& walker : walkers) DestroyNow(&walker.transform->owner);
}
BENCHMARK(CastAndPlace)->Unit(benchmark::kMicrosecond);

}    // namespace
}    // namespace client

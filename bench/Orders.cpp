// Compares assigning sorting orders in a screen of 2,000 objects with 50 effects and a plain walk through its tree.
#include <benchmark/benchmark.h>

#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "script/DescribeAll.h"
#include "ui/order/OverrideOrderGroupMgr.h"

namespace client {
namespace {

class Sparkle final : public Component, public IOverrideOrder {
public:
    static void Describe() { Description<Sparkle>("Sparkle").Base<Component>(); }
    SceneObject* GetTarget() override { return &owner; }
    void SetOverrideOrder(int newOrder, int, int, int& incOrder) override {
        order = newOrder;
        incOrder = 0;
    }
    int order = 0;
};

struct Screen {
    Screen() {
        DescribeAll();
        Sparkle::Describe();
        canvas = SceneObject::Create("Screen").AddComponent<Canvas>();
        canvas->owner.AddComponent<CanvasScaler>();
        for (int i = 0; i < 200; ++i) {
            SceneObject& row = SceneObject::Create("Row", &canvas->owner);
            for (int k = 0; k < 9; ++k) SceneObject::Create("Part", &row);
            if (i % 4 == 0) OverrideOrderGroupMgr::Instance().AddToGroup(*row.GetChildren().back()->AddComponent<Sparkle>());
        }
    }
    ~Screen() {
        OverrideOrderGroupMgr::Instance().OnGameStop();
        Scene::Clear();
    }
    Ref<Canvas> canvas;
};

void NewOrders(benchmark::State& bench) {
    Screen screen;
    for (auto _ : bench) {
        OverrideOrderGroupMgr::Instance().SetGroupCanvasDirty(screen.canvas.Get());
        OverrideOrderGroupMgr::Instance().Update();
    }
}
BENCHMARK(NewOrders)->Unit(benchmark::kMicrosecond);

int Count(const SceneObject& object) {
    int count = object.IsActive();
    for (const SceneObject* child : object.GetChildren()) count += Count(*child);
    return count;
}
void PlainWalk(benchmark::State& bench) {
    Screen screen;
    for (auto _ : bench) benchmark::DoNotOptimize(Count(screen.canvas->owner));
}
BENCHMARK(PlainWalk)->Unit(benchmark::kMicrosecond);

}    // namespace
}    // namespace client

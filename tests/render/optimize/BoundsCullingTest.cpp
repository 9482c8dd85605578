#include <random>

#include "render/optimize/SilentPipelineFixture.h"
#include "render/optimize/culling/WebGLBoundsCullings.h"

namespace client {
namespace {

struct Box final : IBoundsCullingObserver {
    int OnCullingInvoke(bool active, int param) override {
        EXPECT_NE(active, isSeen) << "only changes are told";
        EXPECT_EQ(param, number);
        isSeen = active;
        if (onTold) onTold();
        return 0;
    }
    bool IsActive() const override {
        ++asked;
        return isActive;
    }

    Vector3 center, extents;
    float near = 0, size = 0;
    int slot = -1, number = 0;
    bool isSeen = true, isActive = true;
    std::function<void()> onTold;
    static inline int asked = 0;
};

class BoundsCullingTest : public SilentPipelineFixture {
protected:
    ~BoundsCullingTest() override {
        for (auto& [number, box] : boxes) cullings.RemoveCullingBounds(box.slot);
        EXPECT_EQ(cullings.GetUsedSlotCount(), 0);
    }

    Box& Add(Vector3 center, Vector3 extents, float near = 0, float size = 0) {
        const int number = ++lastNumber;
        Box& box = boxes[number];
        box.center = center;
        box.extents = extents;
        box.near = near;
        box.size = size;
        box.number = number;
        box.slot = cullings.AddCullingBounds(center, extents, near, size, &box, number);
        return box;
    }
    void Remove(int number) {
        cullings.RemoveCullingBounds(boxes.at(number).slot);
        boxes.erase(number);
    }
    /// How clearly the box is visible (positive) or hidden (negative). Calculated from its corners on the screen.
    float Judge(const Box& box) const {
        const Matrix4 toClip = camera.GetProjection() * camera.GetView();
        float outermost[6];
        std::fill_n(outermost, 6, -1e30f);
        for (int corner = 0; corner < 8; ++corner) {
            const Vector3 sides{corner & 1 ? 1 : -1, corner & 2 ? 1 : -1, corner & 4 ? 1 : -1};
            const Vector4 point = toClip * Vector4(box.center + sides * box.extents, 1);
            for (int axis = 0; axis < 3; ++axis) {
                outermost[axis] = std::max(outermost[axis], point.w + point[axis]);
                outermost[axis + 3] = std::max(outermost[axis + 3], point.w - point[axis]);
            }
        }
        const float inside = *std::min_element(outermost, outermost + 6);
        const float distance = glm::length(box.center - camera.GetTransform().GetPosition());
        if (distance <= box.near) return inside;
        const float longest = std::max(std::max(box.extents.x, box.extents.y), box.extents.z);
        return std::min(inside, longest / (distance * std::tan(glm::radians(camera.fieldOfView) / 2)) - box.size);
    }

    ModulesSetting::BoundsCullingSetting& setting = modules.boundsCPUCulling;
    WebGLBoundsCullings& cullings = WebGLBoundsCullings::Instance();
    std::map<int, Box> boxes;
    int lastNumber = 0;
};

TEST_F(BoundsCullingTest, AfterAFullRoundEachBoxKnowsWhetherItIsVisible) {
    std::mt19937 random(5);
    const auto pick = [&](float low, float high) { return std::uniform_real_distribution(low, high)(random); };
    const auto pick3 = [&](float low, float high) { return Vector3(pick(low, high), pick(low, high), pick(low, high)); };
    int seen = 0, hidden = 0;
    for (int round = 0; round < 40; ++round) {
        for (int i = 0; i < 20; ++i) Add(pick3(-40, 40), pick3(0, 4), pick(0, 40), pick(0, 0.2f));
        for (int i = 0; i < 10; ++i) Remove(std::next(boxes.begin(), pick(0, 1) * (boxes.size() - 1))->first);
        for (auto& [number, box] : boxes) {
            if (pick(0, 1) > 0.1f) continue;
            box.center = pick3(-40, 40);
            cullings.UpdateCullingBounds(box.slot, box.center, box.extents, box.near, box.size);
        }
        camera.fieldOfView = pick(20, 100);
        camera.GetTransform().SetPosition(pick3(-10, 10));
        camera.GetTransform().SetEuler(pick3(0, 360));
        for (std::size_t tested = 0, frames = 0; tested < boxes.size() * 2;) {
            Box::asked = 0;
            Draw();
            ASSERT_LT(++frames, 100) << "even with many free slots";
            ASSERT_LE(Box::asked, 50);
            tested += Box::asked;
        }
        for (const auto& [number, box] : boxes) {
            const float judged = Judge(box);
            if (std::abs(judged) < 1e-3f) continue;    // may round to either side
            ASSERT_EQ(box.isSeen, judged > 0) << "round " << round << ", box " << number;
            ++(box.isSeen ? seen : hidden);
        }
    }
    EXPECT_GT(std::min(seen, hidden), 500);
}

TEST_F(BoundsCullingTest, WindowAndBudgetLimitAFrame) {
    for (int i = 0; i < 1000; ++i) Add({0, 0, 9}, {1, 1, 1});
    const auto ask = [&] {
        int most = 0;
        for (int frame = 0; frame < 50; ++frame) {
            Box::asked = 0;
            Draw();
            most = std::max(most, Box::asked);
        }
        return most;
    };
    EXPECT_EQ(ask(), 50);
    setting.budgetPerFrame = 49;    // too small to divide, so only the window limits the frame
    EXPECT_EQ(ask(), 201);
    setting.budgetPerFrame = 10000;
    for (auto& [number, box] : boxes) box.isActive = false;
    EXPECT_EQ(ask(), 201) << "those that rest cost nothing";
    setting.useBoundsCpuCulling = false;
    EXPECT_EQ(ask(), 0);
}

TEST_F(BoundsCullingTest, AnObserverMayRemoveAndAddBoxesWhenItIsTold) {
    Box *first = &Add({0, 0, -9}, {1, 1, 1}), *second = &Add({0, 0, -9}, {1, 1, 1});
    first->onTold = second->onTold = [&] {
        // A slot that is removed twice is still only one free slot.
        for (Box* box : {first, second, second}) cullings.RemoveCullingBounds(box->slot);
        first->slot = second->slot = -1;
        for (int i = 0; i < 1000; ++i) Add({0, 0, 9}, {1, 1, 1});
    };
    while (first->isSeen && second->isSeen) Draw();
    EXPECT_NE(first->isSeen, second->isSeen) << "who has no box any more hears nothing";
    EXPECT_EQ(cullings.GetUsedSlotCount(), 1000);
    std::set<int> slots;
    for (const auto& [number, box] : boxes) slots.insert(box.slot);
    EXPECT_EQ(slots.size(), 1001);    // 1000 slots, and -1 for the removed boxes
    cullings.RemoveCullingBounds(1000000);
    cullings.UpdateCullingBounds(-1, {}, {}, 0, 0);
}

}    // namespace
}    // namespace client

/*
 * Compares the own area with the enabled ones each frame and reports those that were not in
 * `inside` before.
 */
#include "engine/physics/Trigger2D.h"

#include <algorithm>

#include "engine/base/ListPool.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace engine {

void Trigger2D::Describe() { Description<Trigger2D>("Trigger2D").Base<Component>(); }

void Trigger2D::OnFrame() {
    const Polygon2D* const area = owner.GetComponent<Polygon2D>();
    auto now = ListPool<Ref<Polygon2D>>::Get();
    if (area && area->IsActiveAndEnabled())
        for (Polygon2D* other : Polygon2D::All())
            if (&other->owner != &owner && area->Overlaps(*other)) now.emplace_back(other);
    const auto isIn = [](const auto& list, const Ref<Polygon2D>& one) {
        return std::find(list.begin(), list.end(), one) != list.end();
    };
    // Forgetting areas that left makes their return count as a new entry.
    std::erase_if(inside, [&](const Ref<Polygon2D>& one) { return !one || !isIn(now, one); });
    for (const Ref<Polygon2D>& one : now) {
        if (!one || isIn(inside, one)) continue;
        inside.push_back(one);
        OnEntered(one->owner);
        // The callback may have disabled this trigger, which cleared `inside`; going on would fill
        // it again.
        if (!IsActiveAndEnabled()) return;
    }
}

}    // namespace engine

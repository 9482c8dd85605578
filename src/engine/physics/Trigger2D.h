#pragma once

#include "engine/physics/Polygon2D.h"

namespace engine {

/// Hears of the areas that come into the one on its object, and again when they come back. Both are `Polygon2D`s that are on,
/// seen along the world's z axis: how far away they are does not count.
class Trigger2D : public Component {
public:
    static void Describe();

    void OnFrame() override;
    void OnDisabled() override { inside.clear(); }

protected:
    virtual void OnEntered(SceneObject& other) = 0;

private:
    std::vector<Ref<Polygon2D>> inside;
};

}    // namespace engine

#pragma once

#include "engine/physics/Polygon2D.h"

namespace engine {

/// Calls `OnEntered` when an enabled `Polygon2D` begins to overlap the one on its own object, and again if it leaves and returns.
/// Areas are compared along the world's z axis, so their depth doesn't matter.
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

#pragma once

#include "engine/ui/UIBehaviour.h"
#include "engine/ui/events/EventData.h"

namespace engine {

/// Finds the objects under a pointer.
class BaseRaycaster : public UIBehaviour {
public:
    static void Describe();
    static const std::vector<BaseRaycaster*>& All();    // the enabled ones

    virtual Camera* GetEventCamera() const = 0;
    virtual void Raycast(PointerEventData& data, std::vector<RaycastResult>& results) = 0;

    void OnEnabled() override;
    void OnDisabled() override;
};

/// Finds the graphics of the canvas on its object. A canvas without a raycaster ignores pointers.
class GraphicRaycaster final : public BaseRaycaster {
public:
    static void Describe();

    bool isIgnoringReversed = true;    // graphics seen from behind are not hit

    Camera* GetEventCamera() const override;
    void Raycast(PointerEventData& data, std::vector<RaycastResult>& results) override;
};

}    // namespace engine

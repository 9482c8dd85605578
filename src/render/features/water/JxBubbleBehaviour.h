#pragma once

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace client {

/// A bubble that rises and disappears at the surface.
class JxSmallBubbleBehaviour final : public Component {
public:
    static void Describe();

    float averageUpdrift = 0;    // metres a second; the speed of each bubble varies around it
    float waterLevel = 0;

    void OnStart() override;
    void OnFrame() override;

private:
    float updriftFactor = 0;
};

/// A larger bubble, which leaves some small ones behind.
class JxBubbleBehaviour final : public Component {
public:
    static void Describe();

    float averageUpdrift = 0;
    float waterLevel = 0;
    Ref<SceneObject> smallBubble;    // a template with a `JxSmallBubbleBehaviour`

    void SmallBubbleSpawner();

    void OnStart() override;
    void OnFrame() override;

private:
    int smallBubbleCount = 0, maxSmallBubbleCount = 0;
    Ref<JxSmallBubbleBehaviour> smallBubbleBehaviour;
};

}    // namespace client

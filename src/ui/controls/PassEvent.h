#pragma once

#include "core/Client.h"
#include "engine/ui/events/EventHandlers.h"

namespace client {

/// Forwards a pointer event to the object underneath, so that both objects receive it.
class UIPassEvent : public Component {
public:
    static void Describe();

    /// Only the topmost object below the pointer's own target receives it.
    template <class Handler, class Data>
    void PassEventDown(PointerEventData& data, void (Handler::*function)(Data&)) {
        if (std::exchange(passing, true)) return;    // the receiver has forwarded it back
        Execute(FindBelow(data).Get(), data, function);
        passing = false;
    }

protected:
    void PassClick(PointerEventData& data);

private:
    static Ref<SceneObject> FindBelow(PointerEventData& data);

    bool passing = false;
};

/// Sends a submit event, then a click event. Controls other than input fields only get the click.
class PassPointerClickEvent final : public UIPassEvent, public PointerClickHandler {
public:
    static void Describe();
    void OnPointerClick(PointerEventData& data) override { PassClick(data); }
};

/// Does the same as `PassPointerClickEvent`.
class PenetratEvent final : public UIPassEvent, public PointerClickHandler {
public:
    static void Describe();
    void OnPointerClick(PointerEventData& data) override { PassClick(data); }
};

class PassPointerDownEvent final : public UIPassEvent, public PointerDownHandler {
public:
    static void Describe();
    void OnPointerDown(PointerEventData& data) override { PassEventDown(data, &PointerDownHandler::OnPointerDown); }
};

class PassPointerUpEvent final : public UIPassEvent, public PointerUpHandler {
public:
    static void Describe();
    void OnPointerUp(PointerEventData& data) override { PassEventDown(data, &PointerUpHandler::OnPointerUp); }
};

}    // namespace client

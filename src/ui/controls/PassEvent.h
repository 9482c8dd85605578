#pragma once

#include "core/Client.h"
#include "engine/ui/events/EventHandlers.h"

namespace client {

/// Hands a pointer event on to what lies under its object, so that both hear of it.
class UIPassEvent : public Component {
public:
    static void Describe();

    /// Tells exactly the topmost object that is not the one the pointer is at.
    template <class Handler, class Data>
    void PassEventDown(PointerEventData& data, void (Handler::*function)(Data&)) {
        if (std::exchange(passing, true)) return;    // it has come back here
        Execute(FindBelow(data).Get(), data, function);
        passing = false;
    }

protected:
    void PassClick(PointerEventData& data);

private:
    static Ref<SceneObject> FindBelow(PointerEventData& data);

    bool passing = false;
};

/// A button below is clicked twice: it also hears the key that submits.
class PassPointerClickEvent final : public UIPassEvent, public PointerClickHandler {
public:
    static void Describe();
    void OnPointerClick(PointerEventData& data) override { PassClick(data); }
};

/// The same under another name.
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

#pragma once

#include <vector>

#include "core/Client.h"
#include "engine/ui/events/InputModule.h"

namespace client {

/// Feeds the UI with the touches that a host page reports, in place of the engine's own.
class WebGLTouchInputOverride final : public InputSource {
public:
    static void Describe();

    void OnTouchStart(int identifier, Vector2 position);
    void OnTouchMove(int identifier, Vector2 position);
    // Unknown touches are ignored.
    void OnTouchEnd(int identifier, Vector2 position);
    void OnTouchCancel(int identifier, Vector2 position);

    bool IsTouchSupported() override { return true; }
    int GetTouchCount() override { return static_cast<int>(touches.size()); }
    /// All zero if there is no such touch.
    Touch GetTouch(int index) override;

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    /// Removes the touches that have ended, after the UI has seen them.
    void OnLateFrame() override;

private:
    struct TouchData {
        Touch touch;
        float timeStamp = 0;    // of its last message
    };
    TouchData* FindTouchData(int identifier);
    TouchData& FindOrCreateTouchData(int identifier);
    static void UpdateTouchData(TouchData& data, Vector2 position, TouchPhase phase);

    std::vector<TouchData> touches;    // in the order in which they began
    Ref<InputModule> inputModule;
};

}    // namespace client

#include "core/page/WebGLTouchInputOverride.h"

#include "core/schedule/SRPTime.h"
#include "engine/object/Describe.h"

namespace client {

void WebGLTouchInputOverride::Describe() { Description<WebGLTouchInputOverride>("WebGLTouchInputOverride").Base<InputSource>(); }

void WebGLTouchInputOverride::OnTouchStart(int identifier, Vector2 position) {
    TouchData& data = FindOrCreateTouchData(identifier);
    data.touch.phase = TouchPhase::Began;
    data.touch.position = data.touch.rawPosition = position;
    data.timeStamp = SRPTime::GetFrameTime();
}

void WebGLTouchInputOverride::OnTouchMove(int identifier, Vector2 position) {
    UpdateTouchData(FindOrCreateTouchData(identifier), position, TouchPhase::Moved);
}

void WebGLTouchInputOverride::OnTouchEnd(int identifier, Vector2 position) {
    if (TouchData* data = FindTouchData(identifier)) UpdateTouchData(*data, position, TouchPhase::Ended);
}

void WebGLTouchInputOverride::OnTouchCancel(int identifier, Vector2 position) {
    if (TouchData* data = FindTouchData(identifier)) UpdateTouchData(*data, position, TouchPhase::Canceled);
}

Touch WebGLTouchInputOverride::GetTouch(int index) {
    return index >= 0 && index < GetTouchCount() ? touches[index].touch : Touch();
}

void WebGLTouchInputOverride::OnCreated() { inputModule = owner.GetComponent<InputModule>(); }

void WebGLTouchInputOverride::OnEnabled() {
    if (inputModule) inputModule->inputOverride = this;
}

void WebGLTouchInputOverride::OnDisabled() {
    if (inputModule && inputModule->inputOverride.Get() == this) inputModule->inputOverride = nullptr;
}

void WebGLTouchInputOverride::OnLateFrame() {
    std::erase_if(touches, [](const TouchData& data) { return data.touch.IsOver(); });
    for (TouchData& data : touches)
        if (data.touch.phase == TouchPhase::Began) data.touch.phase = TouchPhase::Stationary;
}

WebGLTouchInputOverride::TouchData* WebGLTouchInputOverride::FindTouchData(int identifier) {
    for (TouchData& data : touches)
        if (data.touch.fingerId == identifier) return &data;
    return nullptr;
}

WebGLTouchInputOverride::TouchData& WebGLTouchInputOverride::FindOrCreateTouchData(int identifier) {
    if (TouchData* known = FindTouchData(identifier)) return *known;
    Touch touch;
    touch.fingerId = identifier;
    touch.tapCount = 1;
    touch.pressure = touch.maximumPossiblePressure = 1;
    return touches.emplace_back(TouchData{touch, SRPTime::GetFrameTime()});
}

void WebGLTouchInputOverride::UpdateTouchData(TouchData& data, Vector2 position, TouchPhase phase) {
    const float now = SRPTime::GetFrameTime();
    data.touch.phase = phase;
    data.touch.deltaPosition = position - data.touch.position;
    data.touch.position = position;
    data.touch.deltaTime = now - data.timeStamp;
    data.timeStamp = now;
}

}    // namespace client
